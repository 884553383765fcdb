/*
 * Builds the audit records that exist before anyone changes anything in the world. They come from
 * three sources: changes of chosen systems written out by hand, changes of people, and changes
 * calculated from the ids of the many other systems. All of them pass through one helper, which
 * finds the user and the place and sets the time back from the start. Nothing is random, so the
 * same world gives the same records. The result is grouped by source and not sorted by time.
 */
import { DAY } from '@/common/lib/time-spans';
import { auditHiddenAccountEmail, KVR_EMPLOYEE_PROPERTIES } from '@/common/config/workflow';
import type { World } from '../../core/world';
import { type Login, logins } from '../people/people';
import { systems } from '../systems/systems';
import { auditRow, type StoredAudit, placeOf, type AuditFields } from './row';

/** A user who can't sign in any more, or never could. */
const stranger = (id: number, email: string, first_name: string, last_name: string, more: Partial<Login>) =>
  ({
    id,
    email,
    first_name,
    last_name,
    accessible_type: 'Supervisor',
    accessible_id: 1,
    role: 'admin',
    ...more,
  }) as Login;

/**
 * Given as a whole login, because row looks up only numbers among the logins.
 */
const FORMER_USER = stranger(41099, 'ned@example.com', 'Ned', 'Ash', {
  accessible_type: 'Dealer',
  accessible_id: 741,
  role: 'technician',
});
/**
 * Its accessible_id of 1 doesn't decide whose record it is: auditRow takes the dealer of the place
 * first, so a change of a system stays with that system's dealer.
 */
const PROGRAMMING = stranger(
  41098,
  KVR_EMPLOYEE_PROPERTIES.AUTOMATIC_PROGRAMMING_EMAIL,
  'Automatic',
  'Programming',
  {},
);
const JOBS = stranger(41097, auditHiddenAccountEmail, 'Jobs', 'Service', {});

/**
 * Callers that need an action spread this and add it afterwards.
 */
const on = (
  event_type: string,
  concept: string,
  concept_id: number | null,
  concept_item_name: string | null,
): AuditFields => ({
  event_type,
  api: 'panels',
  concept,
  concept_id,
  concept_item_name,
});
const synchronised = (details: object): AuditFields => ({
  event_type: 'CACHE_SYNC',
  details: { Route: 'user_codes', ...details },
});
/**
 * The details become the JSON text in event_data. If the fields also hold event_data, that text
 * wins, because auditRow spreads the fields last.
 */
const backedUp = (action: string, details: object): AuditFields => ({ event_type: 'PROG_BACKUP', action, details });
const borrowed = (action: string): AuditFields => ({
  event_type: 'TEMP_USER',
  action,
  details: { HoursTillDestruction: 4 },
});

/** The changes that the people of O'Neil Home make again and again. */
const USUAL: readonly AuditFields[] = [
  on('PUT', 'zone_informations', 1, 'FRONT DOOR'),
  on('PUT', 'output_informations', 2, 'PORCH LIGHT'),
  on('POST', 'user_codes', 4, 'DOG SITTER'),
  on('PUT', 'zone_informations', 8, 'GARAGE DOOR'),
  on('PUT', 'user_codes', 3, 'CLEANER'),
  on('DELETE', 'user_codes', 9, 'PLUMBER'),
  on('PUT', 'output_informations', 1, 'SIREN'),
];

/**
 * The order matters: seeds takes off the system and passes the rest on to row as its arguments.
 */
type Row = readonly [system: number, daysAgo: number, who: number | Login, fields: AuditFields];
const [ADA, TESS, KAY, UNA] = [41001, 41003, 41031, 41201];

/**
 * The first series runs from 1.1 to 27.1 days ago and the second from 35 to 347, so both stay
 * within the year. Three people and seven changes take turns, so a pair comes back only after 21
 * rows.
 */
const rows = (world: World): readonly Row[] => [
  ...Array.from({ length: 14 }, (_, i): Row => [5013, 1.1 + 2 * i, [TESS, ADA, UNA][i % 3], USUAL[i % USUAL.length]]),
  ...Array.from({ length: 40 }, (_, i): Row => [5013, 35 + 8 * i, [ADA, UNA, TESS][i % 3], USUAL[i % USUAL.length]]),

  [5013, 2, PROGRAMMING, synchronised({ Successful: true, Records: [7, 1, 2] })],
  [5013, 3, PROGRAMMING, synchronised({ Successful: false, Records: [3], FailMessage: 'Panel is busy at the keypad' })],
  [5013, 4, ADA, backedUp('create', { BackupType: 'Manual' })],
  [5013, 7, JOBS, { ...backedUp('create', { BackupType: 'Scheduled' }), email: null }],
  [5013, 14, ADA, backedUp('create', { BackupType: 'Manual' })],
  [5013, 4.5, ADA, backedUp('finalizeRestoral', { BackupType: 'Manual', CreatedUtc: world.daysAgo(14) })],
  [5013, 6, ADA, borrowed('create')],
  [5013, 5.9, ADA, borrowed('extend')],
  [5013, 8, KAY, on('PUT', 'zone_informations', 3, 'HALL MOTION')],
  [5013, 9, PROGRAMMING, on('PUT', 'system_options', null, null)],
  [5013, 10, JOBS, on('POST', 'app_features', null, null)],
  [5013, 20, FORMER_USER, on('PUT', 'zone_informations', 5, 'BEDROOM')],
  [5013, 1, TESS, { event_type: 'POST', api: 'authenticate' }],
  [5013, 1, TESS, { ...on('POST', 'zone_informations', null, null), action: 'refresh' }],
  [5013, 1, TESS, on('POST', 'send_telvor_message', null, null)],

  [5001, 5, TESS, on('POST', 'device_informations', 17, 'SPA DOOR')],
  [5001, 4, TESS, on('PUT', 'device_informations', 18, 'POOL DOOR')],
  [5001, 3, ADA, { ...on('POST', 'doors', null, null), action: 'lockdown' }],
  [5001, 2, ADA, on('POST', 'arm', null, 'AREA 1')],
  [5001, 1, ADA, { ...on('POST', 'zone_informations', 3, 'ZONE 3'), action: 'bypass' }],

  [5016, 12, ADA, { event_type: 'PANEL_CUSTOMER_MOVE', details: { oldCustomerName: 'City Storage' } }],
  [5017, 6, TESS, on('PUT', 'zone_informations', 2, '<b>GATE</b>')],
  [5017, 5, ADA, { ...backedUp('finalizeRestoral', {}), event_data: '{"CreatedUtc":"2026-' }],
];

/** Changes of people, with their customer. Undefined for the dealer's own personnel. */
const PEOPLE: readonly (readonly [customer: number | undefined, daysAgo: number, who: number, fields: AuditFields])[] =
  [
    [2002, 3, ADA, { event_type: 'PUT', api: 'users', api_id: UNA, concept_item_name: "App User|Una O'Neil" }],
    [
      2002,
      11,
      TESS,
      { event_type: 'POST', api: 'users', api_id: UNA, concept: 'reset_access', concept_item_name: "Una O'Neil" },
    ],
    [
      2001,
      25,
      ADA,
      { event_type: 'POST', api: 'customers', api_id: 2001, concept: 'users', concept_item_name: 'Lodge Desk' },
    ],
    [undefined, 9, ADA, { event_type: 'PUT', api: 'users', api_id: 41004, concept_item_name: 'Personnel|Milo Park' }],
    [
      undefined,
      28,
      ADA,
      { event_type: 'POST', api: 'dealers', api_id: 741, concept: 'users', concept_item_name: 'Pia Sand' },
    ],
  ];

const FIRST_BY_RULE = 6001;
const BY_RULE: readonly AuditFields[] = [
  on('PUT', 'zone_informations', 3, 'ZONE 3'),
  on('POST', 'user_codes', 5, 'USER 5'),
  on('PUT', 'output_informations', 2, 'OUTPUT 2'),
  on('PUT', 'system_options', null, null),
  on('DELETE', 'user_codes', 6, 'USER 6'),
];

/** The changes in the year before the start. */
export function seeds(world: World): StoredAudit[] {
  const people = world.of(logins);
  // A number must belong to an existing login, as auditRow reads its fields at once. Times count
  // from the start and not from the clock, so they stay put while the world's time goes on.
  const row = (ids: Parameters<typeof placeOf>[1], daysAgo: number, who: number | Login, fields: AuditFields) =>
    auditRow(
      typeof who === 'number' ? people.get(who)! : who,
      world.start - daysAgo * DAY,
      placeOf(world, ids),
      fields,
    );

  // The logins of each dealer that can appear as authors below. Other roles and logins that don't
  // belong to a dealer are passed over.
  const staff = new Map<number, Login[]>();
  for (const login of people) {
    if (login.accessible_type !== 'Dealer' || !['admin', 'operator', 'technician'].includes(login.role ?? '')) continue;
    staff.set(login.accessible_id, [...(staff.get(login.accessible_id) ?? []), login]);
  }
  const byRule = world
    .of(systems)
    .filter(({ id }) => id >= FIRST_BY_RULE)
    .flatMap(({ id }) => {
      // Each of these systems needs a customer whose dealer has at least one such login. Otherwise
      // own is undefined, and the first row that reads it throws.
      const own = staff.get(placeOf(world, { system: id }).dealer!)!;
      // Gives 0 to 19 changes: system 6003 has three, system 6020 none.
      return Array.from({ length: id % 20 }, (_, i) => {
        // The whole days stay below 364, and the fraction adds under ten hours. System 6003 gets
        // 161, 214 and 267 days, each plus 3 minutes. As 53 and 364 share no factor, the changes
        // of one system fall on different days.
        const daysAgo = ((id * 7 + i * 53) % 364) + (id % 600) / 1440;
        return row({ system: id }, daysAgo, own[(id + i) % own.length], BY_RULE[(id * 3 + i) % BY_RULE.length]);
      });
    });
  // For personnel the customer is undefined, so no place is found and auditRow falls back to the
  // accessible_id of the user who made the change.
  return [
    ...rows(world).map(([system, ...rest]) => row({ system }, ...rest)),
    ...PEOPLE.map(([customer, ...rest]) => row({ customer }, ...rest)),
    ...byRule,
  ];
}
