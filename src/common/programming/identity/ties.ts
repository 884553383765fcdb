/*
 * Tells which fields of an item can't be merged one by one when two people have changed it.
 * `tiesOf` joins two sources: groups that are fixed here or built from the rows of a schedule, and
 * leads that are read from the rules of the panel's definition. The result is kept per definition,
 * so callers share it and must not change it.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Panel } from '../panel';
import { rowsOf, SCHEDULE_KINDS, type ScheduleConcept, sunFields, timeFields } from '../schedules/days';
import type { FieldMeta } from '../types';

// Fields that depend on each other. Two people's changes to them can't be mixed.

/** Fields that only make sense together. */
export interface Group {
  /** What users call them, like "Monday". */
  readonly what: string;
  readonly fields: readonly string[];
}
export interface Ties {
  /** For fields of an item, the other fields that get new values with them. */
  readonly leads: ReadonlyMap<string, readonly string[]>;
  readonly groups: readonly Group[];
}
/**
 * `tiesOf` also hands out this empty map for a panel without a definition.
 */
export const NO_TIES: Ties = { leads: new Map(), groups: [] };

/**
 * One group for a row, with its times and the sun fields of each time, so a time is never
 * separated from what it is relative to.
 */
const daysOf = (concept: ScheduleConcept): Group[] =>
  rowsOf(concept).map((row) => ({
    what: row.name,
    fields: timeFields(row).flatMap((time) => [time, ...Object.values(sunFields(time))]),
  }));
export const isSchedule = (concept: ConceptKey): concept is ScheduleConcept => concept in SCHEDULE_KINDS;

const DATES: Group = { what: 'Period', fields: ['temp_sched', 'begin_date', 'end_date'] };
const receiver = (what: string, ...fields: string[]): Group => ({ what, fields });
/** If two people enter two sensors for one number, the panel would no longer listen to the first one. */
const transmitter = (...fields: string[]): Group => ({ what: 'Transmitter', fields });
/**
 * Looked up by concept, so `rec_ip` can be in a group of two concepts. The patterns are filled in
 * per place: button 2 of a key fob gets `action_b2`, `press_tm2`, `areas_b2`, `output_b2` and
 * `out_act_b2`.
 */
const GROUPS: Partial<Record<ConceptKey, readonly Group[]>> = {
  time_schedules: [DATES],
  user_codes: [{ what: 'Period', fields: ['temp_user', 'start_date', 'temp_date', 'expiretime'] }],
  communication: [
    receiver('First Receiver', 'rec_ip', 'rec_port'),
    receiver('Second Receiver', 'rec2_ip', 'rec2_port'),
    receiver('Primary Receiver', 'r2_pri_ip', 'r2_pri_prt'),
    receiver('Secondary Receiver', 'r2_back_ip', 'r2_bck_prt'),
  ],
  communication_paths: [receiver('Receiver', 'rec_ip', 'rec_port')],
  network_options: [{ what: 'Address', fields: ['dhcp', 'local_ip', 'gateway', 'netmask', 'dns_server'] }],
  zone_informations: [
    transmitter('serial_no', 'contact_no'),
    ...['do', 'ds', 'ao', 'as'].map((state) => ({
      what: 'Output',
      fields: [`${state}_out_num`, `${state}_out_act`],
    })),
  ],
  device_informations: [transmitter('serial_num')],
  output_informations: [transmitter('serial_num')],
  keyfobs: [
    transmitter('kf_serial'),
    ...[1, 2, 3, 4].map((place) => ({
      what: `Button ${place}`,
      fields: ['action_b', 'press_tm', 'areas_b', 'output_b', 'out_act_b'].map((field) => `${field}${place}`),
    })),
  ],
};

/**
 * By the fields object of a definition, which has to belong to one concept, as the groups are
 * stored along with the leads. An entry can go when its definition does.
 */
const known = new WeakMap<object, Ties>();

export function tiesOf(panel: Panel, concept: ConceptKey): Ties {
  const groups = [...(isSchedule(concept) ? daysOf(concept) : []), ...(GROUPS[concept] ?? [])];
  const fields = panel.PDS?.panel_def?.CONCEPTS[concept];
  // Not stored, so the leads are found once the panel has a definition.
  if (!fields) return { leads: NO_TIES.leads, groups };
  const found = known.get(fields);
  if (found) return found;
  const leads = new Map<string, string[]>();
  for (const [field, { RULES = [] }] of Object.entries<FieldMeta>(fields))
    for (const { TYPE, REFERENCE_FIELD = '' } of RULES) {
      // If `name` has a DEFAULT rule with the reference `ITEM.number`, `number` leads `name`.
      // References to another place than the item itself are left out.
      const [place, lead] = REFERENCE_FIELD.split('.');
      if (TYPE === 'DEFAULT' && place === 'ITEM') leads.set(lead, [...(leads.get(lead) ?? []), field]);
    }
  const ties = { leads, groups };
  known.set(fields, ties);
  return ties;
}
