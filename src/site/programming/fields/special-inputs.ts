/*
 * Decides how a field is entered where the panel's definition alone is not enough. inputFor goes
 * through the cases of the concept from top to bottom and takes the first that fits, either as a
 * fixed input or built from the item and the panel. If none fits, limitsOf answers. The item is
 * looked at on each call, so an edit of one field can change the input of another.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { areaChoices } from '@/common/programming/arming';
import type { Choices } from '@/common/programming/form/entity';
import { isFromVersion } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import { contactsOf, serialRulesOf, supervisionOf } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { type Limits, limitsOf } from '@/common/programming/wiring';
import { maySeeRemoteKey } from '../remote-key';

/**
 * The input of a case takes the place of what limitsOf would give. The two are not merged.
 */
export interface Input extends Limits {
  /** Can always be changed, whatever the definition's rules say. */
  readonly isFree?: boolean;
  /** The rules and the format of a text field. */
  readonly text?: object;
}

interface Case {
  /** If missing, the case applies to all fields of the concept. */
  readonly field?: string;
  /**
   * If missing, the case applies to all items.
   */
  readonly when?: (item: Item, panel: Panel) => boolean;
  readonly input: Input | ((item: Item, panel: Panel) => Input);
}

const absent: Input = { isAbsent: true };
const choice = (choices: Choices): Input => ({ choices });

/**
 * Stands before the areas in folow_area and rptareaacc. The choices of area_list are the areas
 * alone.
 */
const NO_AREA = { label: '-', value: '00' };

/** The first matching case counts. All other fields are drawn as the definition says. */
const CASES: Partial<Record<ConceptKey, readonly Case[]>> = {
  remote_options: [{ field: 'crypt_key', when: () => !maySeeRemoteKey(), input: absent }],
  output_informations: [{ field: 'out_supv', input: (output) => choice(supervisionOf(output)) }],
  card_formats: [
    {
      // This case names no field, so from firmware 192 on it frees all fields of format 8.
      when: ({ number }, panel) => Number(number) === 8 && isFromVersion(192, panel.panel_version),
      input: { isFree: true },
    },
  ],
  zone_informations: [
    { field: 'contact_no', input: (zone, panel) => contactsOf(panel, zone) },
    { field: 'supv_tm_se', input: (zone) => choice(supervisionOf(zone)) },
    { field: 'area_list', input: (_, panel) => choice(areaChoices(panel)) },
    { field: 'folow_area', input: (_, panel) => choice([NO_AREA, ...areaChoices(panel)]) },
    { field: 'rptareaacc', input: (_, panel) => choice([NO_AREA, ...areaChoices(panel)]) },
    { field: 'serial_no', when: ({ wireless }) => wireless !== 'Y', input: absent },
    { field: 'serial_no', input: (zone, panel) => ({ text: serialRulesOf(panel, zone) }) },
  ],
};

export function inputFor(panel: Panel, concept: ConceptKey, field: string, item: Item): Input {
  // A case without a field is compared with the wanted field itself and so fits. Order matters for
  // serial_no: zones whose wireless is not Y stop at the first case, and only the others reach the
  // serial rules.
  const found = CASES[concept]?.find((one) => (one.field ?? field) === field && (!one.when || one.when(item, panel)));
  if (!found) return limitsOf(panel, concept, field, item);
  return typeof found.input === 'function' ? found.input(item, panel) : found.input;
}

/**
 * The limit of 16 stands in the pattern, in maxlength and in the message, so these have to change
 * together.
 */
export const PASSPHRASE = {
  pattern: '[A-Z0-9 .*#-]{8,16}',
  maxlength: 16,
  type: 'password',
  autocomplete: 'new-password',
  placeholder: 'A-Z 0-9 .*#-',
  messages: Object.fromEntries(
    ['pattern', 'maxlength'].map((key) => [key, 'Accepts 8 to 16 characters: A-Z 0-9 .*#-']),
  ),
};
