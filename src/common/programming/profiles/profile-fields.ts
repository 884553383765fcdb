/*
 * Describes the text inputs of a profile as data, with their limits and messages. One helper
 * builds the numeric rules, so that a limit and the message quoting it agree, and the exported
 * function leaves out the audit days unless both model and firmware have them.
 */
import { isLargestZQ } from '@/common/config/panel-models';
import type { Rules } from '@/common/forms/rules';
import { isFromVersion, type PanelRecord } from '../capabilities';

interface ProfileField extends Omit<Rules, 'type'> {
  readonly name: string;
  readonly label: string;
}

/** The rules for a whole number of up to three digits. Leading zeros are allowed. */
function within(min: number, max: number): Omit<Rules, 'type'> {
  // One text serves each failed rule: for the rearm delay, 721 breaks `max` and 1000 also
  // `maxlength`, and both give "Invalid number range (0-720)".
  const words = `Invalid number range (${min}-${max})`;
  return {
    pattern: /\d*/,
    min,
    max,
    maxlength: 3,
    messages: { pattern: words, min: words, max: words, maxlength: words },
  };
}
/**
 * Has a name because the number field needs it twice: its own `messages` replaces the spread one,
 * so these have to be spread into it again.
 */
const NUMBER = within(1, 99);

const FIELDS: readonly ProfileField[] = [
  {
    name: 'name',
    label: 'Profile Name',
    maxlength: 32,
    messages: { maxlength: 'Name cannot be more than 32 characters' },
  },
  {
    name: 'number',
    label: 'Number',
    ...NUMBER,
    messages: { ...NUMBER.messages, duplicatevalueerror: 'Another profile has this number' },
  },
  { name: 'rearm_dly', label: 'Rearm Delay', ...within(0, 720) },
  { name: 'inactivuad', label: 'Inactive User Audit Days', ...within(0, 425) },
  { name: 'out_grp', label: 'Output Group', ...within(0, 20) },
];

/** The text fields of a profile, as properties for `<programming-field>`. All are required. */
export function profileFields({ hardware_model, software_version }: PanelRecord): readonly ProfileField[] {
  const auditsUsers = isLargestZQ(hardware_model) && isFromVersion(172, software_version);
  return FIELDS.filter(({ name }) => name !== 'inactivuad' || auditsUsers);
}
