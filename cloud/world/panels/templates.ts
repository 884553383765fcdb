/*
 * Builds blank templates for a dealer and the templates that the world starts with. There are two
 * kinds: a field template holds each value as a field of its own, grouped by concept, while an
 * image template holds all its data as one JSON string. `listOf` takes the field names from the
 * panel definitions, so both the blank and the stored field templates have the same set of fields
 * and differ in the values that the callback gives.
 */
import type { FieldTemplate, PanelImageTemplate, TemplateData } from '@/common/api/templates';
import { Table } from '../../core/world';
import { conceptsOf } from '../../panels/definitions';
import { kindOf } from '../../panels/models';
import { LISTED, NEWEST } from '../../panels/templates';

export type StoredFieldTemplate = FieldTemplate & { readonly dealer_id: number };

/** Fields that a field list can't change. */
const NEVER = ['acct_num', 'com_type', 'a_recl_tm', 'app_key', 'house_code', 'weather', 'close_chk'];
/**
 * The definitions of this one model serve all field templates, also one whose `hardware_model` is
 * another.
 */
const concepts = conceptsOf(kindOf('ZN40', NEWEST)!);

/** All fields of a field list, with the values that `valueOf` gives them. */
const listOf = (valueOf: (concept: (typeof LISTED)[number], field: string) => string | null) =>
  Object.fromEntries(
    LISTED.map((concept) => {
      // Excluded fields are absent from the result, not null.
      const fields = Object.keys(concepts[concept]!.fields).filter((field) => !NEVER.includes(field));
      return [concept, Object.fromEntries(fields.map((field) => [field, valueOf(concept, field)]))];
    }),
  ) as Pick<FieldTemplate, (typeof LISTED)[number]>;

/** Whether each dealer has its own value for a field: addresses, ports, phone numbers and the key. */
const isOwn = (field: string) => /^(rec2?_(ip|port)|r2_\w+|rec[12]_(pri|sec)|crypt_key)$/.test(field);
/** A new template is for panels on a network, which report every few hours. */
const BY_NETWORK: Readonly<Record<string, string>> = { chkin_min: '200', fail_time: '240' };

/**
 * Null marks a field that each dealer has to fill in. For the others the network values go before
 * the default of the definition: `chkin_min` becomes '200' whatever its default is. `Id` is left
 * out, so the caller has to supply it.
 */
export const blankFieldTemplate = (dealer_id: number): Omit<StoredFieldTemplate, 'Id'> => ({
  dealer_id,
  name: '',
  hardware_model: 'ZN40',
  customer_id: 0,
  customer_name: '',
  receiver_communication: 'NET',
  rate_plan: null,
  text_plan: null,
  ...listOf((concept, field) =>
    isOwn(field) ? null : (BY_NETWORK[field] ?? String(concepts[concept]!.fields[field].DISPLAY.Default_Value ?? '')),
  ),
});
export const blankImageTemplate = (dealer_id: number): Omit<PanelImageTemplate, 'Id'> => ({
  dealer_id,
  name: '',
  hardware_model: 'ZQ580',
  customer_id: 0,
  customer_name: '',
  receiver_communication: 'NET',
  rate_plan: null,
  template_data: '',
});

/**
 * The values that a template changes, by concept and field.
 */
type Sets = Partial<Record<(typeof LISTED)[number], Record<string, string>>>;

export const fieldTemplates = (): Table<StoredFieldTemplate, 'Id'> => {
  // The order matters: `listOf` replaces all the defaults of the blank template, so a field that
  // isn't in `sets` becomes null, which here means unchanged. The first template below keeps '045'
  // and '090' for its delays and null for the other system options. A field in `sets` that
  // `listOf` doesn't know is dropped without an error.
  const template = (Id: number, sets: Sets, more: Partial<StoredFieldTemplate>) => ({
    ...blankFieldTemplate(741),
    Id,
    ...listOf((concept, field) => sets[concept]?.[field] ?? null),
    ...more,
  });
  return new Table<StoredFieldTemplate, 'Id'>(
    107_001,
    [
      template(
        107_001,
        { system_options: { ent_dly_1: '045', exit_dly: '090' }, remote_options: { crypt_key: 'HOME77' } },
        { name: 'Home Standard', hardware_model: 'ZN40', receiver_communication: 'CELL', rate_plan: '313' },
      ),
      template(
        107_002,
        { system_options: { ent_dly_1: '060', celsius: 'Y' } },
        {
          name: 'Cabin',
          hardware_model: 'ZNLP',
          customer_id: 2001,
          customer_name: 'Pine Lake Resort',
        },
      ),
      template(
        107_003,
        { system_options: { exit_dly: '075' } },
        {
          name: 'Home Cellular',
          hardware_model: 'ZN40',
          receiver_communication: 'CELL',
          rate_plan: '313',
          text_plan: '1',
        },
      ),
    ],
    'Id',
  );
};

/**
 * Sections that change nothing. Each template below spreads this first and then replaces the
 * sections it needs, so a spread placed later would undo them. `Communications` isn't here because
 * its shape depends on the model: a list of paths or a single object.
 */
const NOTHING = {
  RemoteOptions: { remote_options: {} },
  SystemOptions: { system_options: {} },
  SystemReports: { system_reports: {} },
  StatusList: { status_list: null },
  BellOptions: { bell_options: {} },
  OutputOptions: { output_options: {} },
  LockoutCode: { lockout_code: {} },
  panel_id: null,
  panel_version: String(NEWEST),
} as const;

/** Of the eight communication paths, this template changes only the cellular one. */
const COMMERCIAL: TemplateData = {
  ...NOTHING,
  Communications: Array.from({ length: 8 }, (_, place) =>
    place === 1 ? { communication_path: { number: '02', path_type: 'B', comm_type: 'L' } } : {},
  ),
  RemoteOptions: { remote_options: { crypt_key: 'COMMERCIAL01' } },
  StatusList: { status_list: {} },
  panel_model: 'ZQ580',
  concepts: Object.keys(conceptsOf(kindOf('ZQ580', NEWEST)!)),
  enabled: {
    Panel: {
      remote_options: { crypt_key: true },
      communication_paths: { '02': { path_type: true, comm_type: true } },
    },
  },
};
/**
 * This template doesn't change the communication type, which only says for which communicators it is meant: not all of
 * them have the same types.
 */
const COMMUNICATOR: TemplateData = {
  ...NOTHING,
  Communications: { communication_paths: null, communication: { com_type: '6', chkin_min: '060' } },
  panel_model: 'Twinvane',
  concepts: Object.keys(conceptsOf(kindOf('Twinvane', NEWEST)!)),
  enabled: { Panel: { communication: { com_type: false, chkin_min: true } } },
};

/**
 * The data is turned into text here, so a reader has to parse `template_data` to see it. Ids begin
 * at the same number as those of the field templates, so an id alone doesn't tell which kind is
 * meant.
 */
export const imageTemplates = (): Table<PanelImageTemplate, 'Id'> => {
  const template = (Id: number, data: TemplateData, more: Partial<PanelImageTemplate>) => ({
    ...blankImageTemplate(741),
    Id,
    receiver_communication: 'CELL' as const,
    template_data: JSON.stringify(data),
    ...more,
  });
  return new Table<PanelImageTemplate, 'Id'>(
    107_001,
    [
      template(107_001, COMMERCIAL, { name: 'Commercial', hardware_model: 'ZQ580', rate_plan: '317' }),
      template(107_002, COMMUNICATOR, { name: 'Communicator', hardware_model: 'SKYVANE', rate_plan: 'SkyvaneV' }),
    ],
    'Id',
  );
};
