import { isRecord } from '../../core/records';
import type { World } from '../../core/world';
import { JOB_TYPES, recordIn } from '../../jobs/job-kinds';
import { customers } from '../../world/people/customers';
import type { AuditFields } from '../../world/audit/row';

export type Sent = Readonly<Record<string, unknown>>;

const backedUp =
  (action: string) =>
  (_: World, __: Sent, { CreatedUtc }: Sent): AuditFields => ({
    event_type: 'PROG_BACKUP',
    action,
    details: { BackupType: 'Manual', CreatedUtc },
  });

/** The item that is copied to several panels: its name, or its number if it is deleted. */
function copied(job: Sent): unknown {
  if (!job.RemoteJson) return Number(job.SelectedItem);
  const [item] = Object.values(recordIn(job, 'RemoteJson')).filter(isRecord);
  return item?.name;
}

/** The event for a group of jobs, named after its work. */
function ordered(_: World, { SchedulerJobs }: Sent): AuditFields {
  const [job] = Array.isArray(SchedulerJobs) ? SchedulerJobs.filter(isRecord) : [];
  const type = JOB_TYPES.find(({ Id }) => Id === job?.SchedulerJobTypeId);
  if (type?.JobType === 'PANEL_UPDATE') return { event_type: 'POST', api: 'panels', concept: 'available_firmwares' };
  const isCopy = job && type?.JobType.endsWith('_V2');
  const words = [type?.JobTypeDesc, isCopy && copied(job)];
  return { event_type: 'POST', api: 'jobs', concept_item_name: words.filter(Boolean).join(' ') };
}

/** Special events for some calls. The function gets what was sent, and the record as it was before. */
const EVENTS: readonly (readonly [RegExp, (world: World, sent: Sent, record: Sent) => AuditFields])[] = [
  [/^POST .*\/SchedulerJobGroups$/, ordered],
  [
    /^POST .*\/TempAppUser\/Create$/,
    (_, { HoursTillDestruction }) => ({ event_type: 'TEMP_USER', action: 'create', details: { HoursTillDestruction } }),
  ],
  [
    /^POST .*\/ControlSystem\/Move$/,
    (world, { oldCustomerId }) => ({
      event_type: 'PANEL_CUSTOMER_MOVE',
      details: { oldCustomerName: world.of(customers).get(oldCustomerId)?.name },
    }),
  ],
  [/^POST .*\/Backups\/Create$/, backedUp('create')],
  [/^POST .*\/FinalizeRestoral$/, backedUp('finalizeRestoral')],
  [/^DELETE .*\/Backups$/, backedUp('deleteBackups')],
  [/^DELETE .*\/Backups\/\d+$/, backedUp('deleteBackup')],
  [/^DELETE .*\/PanelProgArchive\/.*\/Schedule$/, backedUp('deleteSchedule')],
];

export const eventFor = (method: string, path: string) =>
  EVENTS.find(([pattern]) => pattern.test(`${method} ${path}`))?.[1];
