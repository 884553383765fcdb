/*
 * Decides whether a system may be sent, by collecting a message for each field that breaks a rule.
 * The rules are rows of field, verdict and message, and all verdicts are worked out before any row
 * is chosen. An empty result means that nothing is wrong; `send` in the model throws the result if
 * it has any key.
 */
import { isMissing } from '@/common/lib/model';
import { isVideoOnly } from '@/common/config/panel-models';
import type { controlSystemModel } from './control-system-model';

/**
 * Null and an empty text count as 0 and other text as NaN, so all of these fail, as does 70000
 * with a `last` of 65535.
 */
const isWithin = (value: unknown, last: number) => Number(value) >= 1 && Number(value) <= last;

const REQUIRED = 'This field is required';

/** Checks a system before it is sent. Returns messages by field of the edit screens. */
export function checkSystem(system: controlSystemModel): Record<string, string[]> {
  const { panel } = system;
  const { account_prefix, account_number, comm_type, comm_address, sim_identifier, programming_type } = panel ?? {};
  const isZQ = programming_type?.startsWith('ZQ') === true;
  const key = String(panel?.remote_key ?? '');

  // Later lines override earlier ones for the same field.
  const always: [string, boolean, string][] = [
    ['name', isMissing(system.name), REQUIRED],
    ['programming_type', isMissing(programming_type), REQUIRED],
    ['panels_account_number', !isWithin(account_number, 65535), 'Must be between 1-65535'],
    ['panels_account_prefix', !isWithin(account_prefix, 99), 'Must be between 1-99'],
  ];
  // A missing prefix breaks two rules, the range above and the one here. As this list comes
  // second, the user reads that the field is required.
  const withPanel: typeof always = [
    ['panels_comm_type', isMissing(comm_type), REQUIRED],
    ['panels_account_prefix', isMissing(account_prefix), REQUIRED],
    ['panels_account_number', isMissing(account_number), REQUIRED],
    ['panels_remote_key', !isZQ && key.length > 8, 'This field is a max of 8 characters'],
    ['panels_remote_key', isZQ && key.length > 16, 'This field is a max of 16 characters'],
    ['panels_serial_number', system.requiresSerialNumber() && isMissing(panel?.serial_number), REQUIRED],
    ['panels_comm_address', comm_type === 'network' && isMissing(comm_address), REQUIRED],
    [
      'panels_sim_identifier',
      system.requiresDeviceId() && isMissing(comm_address) && isMissing(sim_identifier),
      'Phone number or MEID/ICCID number is required',
    ],
  ];
  // A video-only panel skips the connection and key rules, but its account numbers must still be
  // in range.
  const rules = isVideoOnly(panel?.hardware_model) ? always : [...always, ...withPanel];
  return Object.fromEntries(rules.filter(([, isWrong]) => isWrong).map(([field, , words]) => [field, [words]]));
}
