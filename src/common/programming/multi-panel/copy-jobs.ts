import type { GroupJobBody } from '@/common/api/jobs';
import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { isLargePanel } from '@/common/config/panel-models';
import type { Item } from '../types';

const COMMANDS = { ADD: 'create', UPDATE: 'update', DELETE: 'delete' } as const;
/** The group of jobs for each kind of copy. */
const GROUPS = {
  ZQ_SCHEDULE: 'ZQ_SCHEDULE',
  ARM_SCHEDULE: 'ZN_SCHEDULE',
  OUT_SCHEDULE: 'ZN_SCHEDULE',
  FAV_SCHEDULE: 'ZN_SCHEDULE',
  ZQ_USER: 'ZQ_USER',
  ZN_USER: 'ZN_USER',
} as const;

export type Verb = keyof typeof COMMANDS;
type Kind = keyof typeof GROUPS;
/** The name of a job that copies a change to a panel. */
export type CopyJob = `${Verb}_${Kind}_V2`;

export const jobsOf = (...kinds: Kind[]): CopyJob[] =>
  kinds.flatMap((kind) => (Object.keys(COMMANDS) as Verb[]).map((verb) => `${verb}_${kind}_V2` as const));

export const ALL_JOBS = jobsOf(...(Object.keys(GROUPS) as Kind[]));

const SCHEDULES: Partial<Record<ConceptKey, Kind>> = {
  schedules: 'ARM_SCHEDULE',
  output_schedules: 'OUT_SCHEDULE',
  favorite_schedules: 'FAV_SCHEDULE',
  time_schedules: 'ZQ_SCHEDULE',
};
/** The job that copies a change of an item of this list to other systems. Undefined if it never is. */
export function copyJobOf(panel: Pick<PanelEntry, 'hardware_family'>, list: ConceptKey): CopyJob | undefined {
  const kind = SCHEDULES[list];
  if (kind) return `UPDATE_${kind}_V2`;
  return list === 'user_codes' ? userJob(panel, 'UPDATE') : undefined;
}

export const userJob = (panel: Pick<PanelEntry, 'hardware_family'>, verb: Verb): CopyJob =>
  `${verb}_${isLargePanel(panel) ? 'ZQ' : 'ZN'}_USER_V2`;

const partsOf = (job: CopyJob) => {
  const [verb, ...kind] = job.slice(0, -'_V2'.length).split('_') as [Verb, ...string[]];
  return { verb, kind: kind.join('_') as Kind };
};
/** The job that does this with the same kind of items. */
export const withVerb = (job: CopyJob, verb: Verb): CopyJob => `${verb}_${partsOf(job).kind}_V2`;
/** All jobs that change the same kind of items. */
export const jobsLike = (job: CopyJob): CopyJob[] => jobsOf(partsOf(job).kind);

export function calcJobDetails(job: CopyJob) {
  const { verb, kind } = partsOf(job);
  return { group: `${verb}_${GROUPS[kind]}`, job, command: COMMANDS[verb] };
}

/** The item that a job writes. The number is missing if the panel itself is to choose it. */
export function itemOfJob({ RemoteJson, SelectedItem }: Pick<GroupJobBody, 'RemoteJson' | 'SelectedItem'>): Item {
  const item: Item = RemoteJson ? Object.values(JSON.parse(RemoteJson) as Record<string, Item>)[0] : {};
  return { ...item, number: item.number ?? SelectedItem };
}
