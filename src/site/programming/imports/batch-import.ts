import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { followToEnd } from '@/common/jobs/follow-to-end';
import { LostOrder } from '@/common/jobs/place-order';
import { toBase64 } from '@/common/lib/base64';
import { firstFew } from '@/common/lib/first-few';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import type { Panel } from '@/common/programming/panel';
import { alerts } from '@/common/ui/alerts';
import { shallowReactive } from 'vue';

const GROUP_TYPE = 'BATCH_IMPORT';

/** A row of the file, with its result. */
interface RowResult {
  /** The text by which the user recognises the row. */
  row: string;
  result: string;
  isAdded: boolean;
}
export interface Report {
  percent: number;
  /** The outcome in one line. */
  message?: string;
  added: number;
  failed: number;
  rows: RowResult[];
}

/** A file that is being imported, or was imported, into a panel. */
interface FileImport {
  readonly panelId: Id;
  readonly fileName: string;
  /** Empty if nobody knows how the import has ended. */
  status: '' | 'importInProgress' | 'importComplete' | 'importFailed';
  /** Always replaced as a whole, as it contains every row of the file. */
  report: Readonly<Report>;
  /** Whether the user is looking at the import. */
  isShown: boolean;
}

interface ImportKind<Output> {
  readonly jobType: string;
  /** The title of the dialog before a file was chosen. */
  readonly title: string;
  readonly thing: string;
  readonly things: string;
  /**
   * An empty file with the right columns, if all files have the same. Such files can also be dropped into the dialog.
   */
  readonly template?: string;
  /** The message if a job ends without one. */
  readonly failure: string;
  readonly read: (output: Partial<Output>) => Report;
}

function parsed(text: string | null): { message?: string } {
  try {
    return (JSON.parse(text ?? '{}') as object | null) ?? {};
  } catch {
    return { message: text! }; // no JSON, but a plain message
  }
}

function reasonsOf({ rows, failed }: Report): string {
  const refused = rows.filter(({ isAdded }) => !isAdded);
  return firstFew(
    refused.map(({ row, result }) => `${row}: ${result}`),
    failed,
    '; ',
  );
}

/**
 * Imports files into panels, by jobs in the cloud. Each job is followed to its end, whatever screen is open. If the
 * user doesn't see the end, a message says what was not imported.
 */
export function batchImport<Output extends { message?: string }>(kind: ImportKind<Output>) {
  class Kept {
    /** Of several imports into a panel, its screens show the last one. */
    imports: FileImport[] = [];
    signedOut(): void {
      this.imports = [];
    }
  }
  const kept = service(Kept);

  const of = (panelId?: Id): FileImport | undefined => kept.imports.findLast((one) => sameId(one.panelId, panelId));
  const isRunning = (panelId?: Id): boolean => of(panelId)?.status === 'importInProgress';

  /** Forgets the imports of a panel that have ended. */
  function drop(panelId: Id): void {
    kept.imports = kept.imports.filter((one) => one.status === 'importInProgress' || !sameId(one.panelId, panelId));
  }
  function begin(panelId: Id, fileName: string): FileImport {
    drop(panelId);
    const begun: FileImport = shallowReactive({
      panelId,
      fileName,
      status: 'importInProgress',
      report: kind.read({}),
      isShown: false,
    });
    kept.imports.push(begun);
    return begun;
  }

  function end(ended: FileImport, status: FileImport['status'], message = ended.report.message): void {
    Object.assign(ended, { status, report: { ...ended.report, message } });
    const reasons = ended.isShown ? '' : reasonsOf(ended.report);
    if (status !== 'importComplete' || reasons)
      alerts.push({
        type: 'error',
        title: ended.fileName,
        text: [message, reasons].filter(Boolean).join(' '),
        stays: !ended.isShown,
      });
  }

  function follow(followed: FileImport, groupId: number): Promise<void> {
    async function read(): Promise<GroupJob | undefined> {
      const [job] = (await JobSchedulerService.getJobGroup(groupId)).SchedulerJobs;
      followed.report = kind.read(parsed(job.JobOutput) as Partial<Output>);
      return JobSchedulerService.isRunningStatus(job.JobStatus) ? undefined : job;
    }
    // The report of a large file has thousands of rows, so it is read less often.
    const pause = () => PROPS.importWatcherInterval * (1 + followed.report.rows.length / 500);
    return followToEnd({ name: `import ${groupId}`, pause, read }, (job) => {
      if (!job || JobSchedulerService.isUnknownStatus(job.JobStatus))
        return end(followed, '', 'It is not known how the import ended.');
      if (JobSchedulerService.isCompleteStatus(job.JobStatus)) return end(followed, 'importComplete');
      return end(followed, 'importFailed', followed.report.message || kind.failure);
    });
  }

  /** Follows an import that was begun elsewhere, or before the page was reloaded. */
  async function resume(panelId: Id): Promise<void> {
    if (isRunning(panelId)) return;
    const [groupType, jobType] = await Promise.all([
      JobSchedulerService.getJobGroupTypeByName(GROUP_TYPE),
      JobSchedulerService.getJobTypeByName(kind.jobType),
    ]);
    const groups = await JobSchedulerService.getJobGroupsByPanel(groupType.Id, panelId);
    for (const { Id: groupId, GroupStatus } of groups) {
      if (!JobSchedulerService.isRunningStatus(GroupStatus)) continue;
      const [job] = (await JobSchedulerService.getJobGroup(groupId)).SchedulerJobs;
      if (isRunning(panelId)) return;
      if (job.SchedulerJobTypeId !== jobType.Id) continue;
      return void follow(begin(panelId, String(job.SelectedItem)), groupId);
    }
  }

  return {
    ...kind,
    /** The panels whose programming was read before the running import has ended. It must be read again then. */
    changing: new WeakSet<Panel>(),
    of,
    isRunning,
    drop,
    resume,

    /** Resolves when the cloud has accepted or refused the file. `fileKind` says which columns the file has. */
    async import(panelId: Id, file: File, fileKind?: number): Promise<void> {
      const begun = begin(panelId, file.name);
      try {
        const [groupType, jobType, JobData] = await Promise.all([
          JobSchedulerService.getJobGroupTypeByName(GROUP_TYPE),
          JobSchedulerService.getJobTypeByName(kind.jobType),
          toBase64(file),
        ]);
        const PanelId = Number(panelId);
        const job = {
          ...JobSchedulerService.getJobTemplate(),
          SchedulerJobTypeId: jobType.Id,
          PanelId,
          JobData,
          SelectedItem: file.name,
          ...(fileKind !== undefined && { ReferenceDesc: fileKind }),
        };
        const { Id: groupId } = await JobSchedulerService.createJobGroup({
          ...JobSchedulerService.getJobGroupTemplate(),
          SchedulerJobGroupTypeId: groupType.Id,
          PanelId,
          SchedulerJobs: [job],
        });
        void follow(begun, groupId);
      } catch (failure) {
        if (failure instanceof LostOrder)
          return end(
            begun,
            '',
            'No answer came. The file may have arrived: look at the list before you send it again.',
          );
        const message = 'The file could not be sent';
        Object.assign(begun, { status: 'importFailed', report: { ...begun.report, message } });
        alerts.push({ type: 'error', title: file.name, text: message, json: failure });
      }
    },
  };
}
export type BatchImport = Omit<ReturnType<typeof batchImport>, 'read'>;

const HEADINGS = {
  importInProgress: 'Uploading...',
  importComplete: 'Upload Complete',
  importFailed: 'Upload Failed',
} as const;
export function headingOf(imports: BatchImport, panelId: Id): string {
  const status = imports.of(panelId)?.status;
  return status ? HEADINGS[status] : imports.title;
}
