/*
 * Turns the path of a cloud call into the things it names, so that the audit log can tell what was
 * changed and where. The service, the version and a verb at the end are split off, and the
 * remaining words and numbers become a list in path order, with words renamed as the log knows
 * them. From that list come the outermost thing, the thing the call is about, and the ids of its
 * system, customer and dealer. `writes.ts` looks up records by the same words, so a renamed word
 * must be changed there too.
 */
import type { Hint } from '../../world/audit/row';

/** The names in the audit log for words of an address. A word with an empty name is left out. */
const LOG_NAMES: Readonly<Record<string, string>> = {
  Dealer: 'dealers',
  Customer: 'customers',
  ControlSystem: 'control_systems',
  InitialConnection: 'initial_connections',
  ChangeConnectionInfo: 'connection_changes',
  persons: 'users',
  ControlSystemNotes: 'notes',
  ServiceRequests: 'service request',
  hikvision_doorbells: 'video_devices',
  firmware: '',
  video_verification: 'video_channels',
  WhiteListIp: 'allowed_addresses',
  AddressId: '',
  pod: '',
  PanelOD: 'on_demand_monitoring',
  PanelProgArchive: '',
  Backups: 'programming_backups',
  AutoActivate: 'template_orders',
  SchedulerJobReports: 'reports',
  zn_defaults: 'zn_templates',
  claim: 'system_claims',
  banner: 'keypad_banners',
  reset_sensors: 'sensor_resets',
  All: '',
  DealerCharges: 'on_demand_prices',
  DealerODDefault: 'on_demand_settings',
  Payments: '',
  FundingAccount: 'payment_methods',
  orbipay: '',
  autopay: 'auto_pay',
  preferences: 'integrations',
  parts: 'integrations',
  updateParts: '',
};

/** Words at the end of an address that name an action on the thing before them. */
const VERBS: Readonly<Record<string, string>> = {
  SetProtection: 'PUT',
  Select: 'PUT',
  credentials: 'PUT',
  connect: 'POST',
  push: 'POST',
  add_remote_channel: 'PUT',
  update_mappings: 'PUT',
  reactivate: 'Reactivated',
  record: 'Recorded',
  update: 'Updated',
  upgrade: 'Updated',
  clear: 'Cleared',
  restore: 'Restored',
  merge: 'Merged',
  begin: 'Began',
  end: 'Ended',
  Cancel: 'Cancelled',
  Abort: 'Cancelled',
  disconnect: 'Disconnected',
  approve: 'Approved',
  decline: 'Declined',
};

export interface Thing {
  readonly word: string;
  id?: number;
}

const PLACES = ['dealers', 'customers', 'control_systems', 'panels'];
const snake = (word: string) => word.replace(/\B[A-Z]/g, '_$&').toLowerCase();

function thingsIn(parts: readonly string[]): Thing[] {
  const things: Thing[] = [];
  for (const part of parts) {
    const last = things.at(-1);
    // A number belongs to the thing before it, and the first one wins: in `dealers/741/pod/5`,
    // `pod` is left out and 5 is dropped, because `dealers` already has 741.
    if (last && /^\d+$/.test(part)) last.id ??= Number(part);
    else if (LOG_NAMES[part] !== '') things.push({ word: LOG_NAMES[part] ?? snake(part) });
  }
  return things;
}

/** `/cloud/apiUrl/v2/panels/5013/zone_informations/5` is about a zone, within a panel. */
export function readAddress(path: string) {
  // The path must start with `/cloud/` and a service. Otherwise the match is null and taking it
  // apart throws.
  const [, service, rest] = /^\/cloud\/(\w+)\/?(?:api\/)?(?:v\d\/)?(.*)$/.exec(path)!;
  const parts = rest.replace(/\/(add|remove)\/users$/, '').split('/');
  const verb = VERBS[parts.at(-1)!];
  const things = thingsIn(verb ? parts.slice(0, -1) : parts);
  if (service === 'imageApiUrl') things.push({ word: 'photos' });
  const idOf = (...words: string[]) => things.find(({ word }) => words.includes(word))?.id;
  const place: Hint = {
    system: idOf('panels', 'control_systems', 'initial_connections', 'connection_changes'),
    customer: idOf('customers'),
    dealer: idOf('dealers'),
  };
  const [within = { word: '' }] = things;
  // A place is the subject only if nothing else is named. For `control_systems/5024`, `about` and
  // `within` are the same object, and `writes.ts` tells this case by comparing the two.
  const about = things.findLast(({ word }) => !PLACES.includes(word)) ?? things.at(-1) ?? within;
  return { within, about, verb, place };
}
