/** The definition of a small panel. */
export const PANEL = {
  panel_def: {
    CONCEPTS: {
      zone_informations: {
        DISPLAY: { NAME: 'Zones', isArray: true },
        number: { DISPLAY: { NAME: 'Number', PLACEHOLDER: '1-30', ZEROPAD: 3, PATTERN: '0*([1-9]|[12][0-9]|30)' } },
        name: { DISPLAY: { NAME: 'Name', MAXLENGTH: 16, VALIDATION_MSG: 'Up to 16 characters' } },
        tipe: { DISPLAY: { NAME: 'Type' }, VALUES: { Night: 'NT', Exit: 'EX', Fire: 'FI' } },
        area: {
          DISPLAY: { NAME: 'Area', ZEROPAD: 2 },
          RULES: [
            {
              TYPE: 'OVERRIDE_FIELD',
              OPERATOR: '==',
              REFERENCE_FIELD: 'ITEM.tipe',
              REFERENCE_VALUES_MAP: {
                FI: { DISPLAY: { NAME: 'Area' }, VALUES: { Everywhere: '--', 'Area 3': '03' } },
                'NT|EX': { DISPLAY: { NAME: 'Area', ZEROPAD: 2 } },
              },
            },
          ],
        },
        delay: {
          DISPLAY: {
            NAME: 'Delay',
            Data_Type: 'Numeric',
            ZEROPAD: 3,
            PATTERN: '0*([0-9]|[1-9][0-9]|1[0-9]{2}|2[0-3][0-9]|240)',
            VALIDATION_MSG: 'Valid values are 0-240',
          },
          RULES: [{ TYPE: 'HIDE', OPERATOR: '==', REFERENCE_FIELD: 'ITEM.tipe', REFERENCE_VALUES_ARRAY: ['FI'] }],
        },
        chime: { DISPLAY: { NAME: 'Chime', Data_Type: 'Boolean' } },
      },
    },
  },
};
