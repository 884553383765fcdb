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

type Verb = keyof typeof COMMANDS;
type Kind = keyof typeof GROUPS;
/** The name of a job that copies a change to a panel. */
export type CopyJob = `${Verb}_${Kind}_V2`;

export const jobsOf = (...kinds: Kind[]): CopyJob[] =>
  kinds.flatMap((kind) => (Object.keys(COMMANDS) as Verb[]).map((verb) => `${verb}_${kind}_V2` as const));

export function calcJobDetails(job: CopyJob) {
  const [verb, ...rest] = job.slice(0, -'_V2'.length).split('_') as [Verb, ...string[]];
  return { group: `${verb}_${GROUPS[rest.join('_') as Kind]}`, job, command: COMMANDS[verb] };
}
