import { wait } from '@/common/lib/wait';
import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { LostOrder } from '@/common/jobs/place-order';
import { toBase64 } from '@/common/lib/base64';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import type { Panel } from '@/common/programming/panel';
import { alerts } from '@/common/ui/alerts';
import { shallowReactive } from 'vue';

const GROUP_TYPE = 'BATCH_IMPORT';
/** How often in a row the state of an import may be unreadable. */
const PATIENCE = 30;
/** An alert has room for so many reasons. */
const TOLD = 5;

/** A row of the file, and what became of it. */
interface RowResult {
  /** What the user knows the row by. */
  row: string;
  result: string;
  isAdded: boolean;
}
export interface Report {
  percent: number;
  /** One line on the outcome. */
  message?: string;
  added: number;
  failed: number;
  rows: RowResult[];
}

/** One file on its way into a panel. */
interface FileImport {
  readonly panelId: Id;
  readonly fileName: string;
  /** Empty where nobody knows how it ended. */
  status: '' | 'importInProgress' | 'importComplete' | 'importFailed';
  /** Replaced as a whole: it has a row for each of the file. */
  report: Readonly<Report>;
  /** Somebody is looking at it. */
  isShown: boolean;
}

interface ImportKind<Output> {
  readonly jobType: string;
  /** The title of its dialog as long as there is no file. */
  readonly title: string;
  readonly thing: string;
  readonly things: string;
  /** An empty file, where one file is like the other: that can also be dropped. */
  readonly template?: string;
  /** For a job that ended without a word. */
  readonly failure: string;
  readonly read: (output: Partial<Output>) => Report;
}

function parsed(text: string | null): { message?: string } {
  try {
    return (JSON.parse(text ?? '{}') as object | null) ?? {};
  } catch {
    return { message: text! }; // in plain words
  }
}

function reasonsOf({ rows, failed }: Report): string {
  const refused = rows.filter(({ isAdded }) => !isAdded).slice(0, TOLD);
  const rest = failed - refused.length;
  return [...refused.map(({ row, result }) => `${row}: ${result}`), ...(rest > 0 ? [`and ${rest} more`] : [])].join(
    '; ',
  );
}

/**
 * Imports files into panels, in jobs that the cloud does. Each is followed to its end, whatever screen is open, and who
 * doesn't see it end is told what did not go in.
 */
export function batchImport<Output extends { message?: string }>(kind: ImportKind<Output>) {
  class Kept {
    /** The last one of a panel is the one that its screens show. */
    imports: FileImport[] = [];
    signedOut(): void {
      this.imports = [];
    }
  }
  const kept = service(Kept);

  const of = (panelId?: Id): FileImport | undefined => kept.imports.findLast((one) => sameId(one.panelId, panelId));
  const isRunning = (panelId?: Id): boolean => of(panelId)?.status === 'importInProgress';

  /** What has ended makes place. */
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

  async function follow(followed: FileImport, groupId: number): Promise<void> {
    // A report of thousands of rows is not fetched every second.
    const pause = () => wait(PROPS.importWatcherInterval * (1 + followed.report.rows.length / 500));
    for (let missed = 0; missed < PATIENCE; await pause()) {
      if (!kept.imports.includes(followed)) return;
      let job: GroupJob;
      try {
        [job] = (await JobSchedulerService.getJobGroup(groupId)).SchedulerJobs;
        missed = 0;
      } catch (failure) {
        missed++;
        log.debug('The state of the import could not be read', failure);
        continue;
      }
      if (!kept.imports.includes(followed)) return;
      followed.report = kind.read(parsed(job.JobOutput) as Partial<Output>);
      if (JobSchedulerService.isRunningStatus(job.JobStatus)) continue;
      if (JobSchedulerService.isUnknownStatus(job.JobStatus)) break;
      if (JobSchedulerService.isCompleteStatus(job.JobStatus)) return end(followed, 'importComplete');
      return end(followed, 'importFailed', followed.report.message || kind.failure);
    }
    end(followed, '', 'It is not known how the import ended.');
  }

  /** Follows what was begun elsewhere, or before the page was loaded anew. */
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
    /** The programming that was read before what runs now has ended. */
    changing: new WeakSet<Panel>(),
    of,
    isRunning,
    drop,
    resume,

    /** Resolves when the cloud has taken the file, or has not. `fileKind` tells files with different columns apart. */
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
