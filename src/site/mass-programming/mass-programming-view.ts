/*
 * Prepares one ordered mass change for display, with its outcome for each system. The group and
 * its jobs are read side by side, the JSON texts in them are parsed, and the change is rebuilt in
 * an empty panel. changedRecords then flattens such a panel into a sorted list of titled records.
 * An unreadable change still gives a view, but one without a panel.
 */
import type { GroupJob, GroupReport, MassChangeTarget } from '@/common/api/jobs';
import type { MassChange } from '@/common/api/templates';
import { log } from '@/common/lib/log';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { type MassChangeGroup, MassProgrammingService } from './mass-programming-service';
import { type ClassName, SYSTEM_CLASSES } from './system-classes';

/**
 * The target's fields are optional because they come from JobData, which may be empty or
 * unreadable.
 */
export interface ChangedSystem extends Partial<MassChangeTarget> {
  readonly status: string;
  readonly isFailed: boolean;
  readonly isDone: boolean;
  readonly message: string;
}

/** An unreadable text counts as empty. */
function read<T>(text: string | null | undefined): Partial<T> {
  try {
    // The `||` covers a missing or empty text, the `??` the text "null", which is valid JSON but
    // parses to null.
    return (JSON.parse(text || '{}') as Partial<T> | null) ?? {};
  } catch (failure) {
    log.error(failure);
    return {};
  }
}

/**
 * A status without an entry here is shown as it comes.
 */
const WORDS: Readonly<Record<string, string>> = { fail: 'Failed to Update', success: 'Successfully Updated' };

function systemOf({ JobStatus, JobMessage, JobData }: GroupJob): ChangedSystem {
  // The parsed data is spread first, so that a status or message inside JobData cannot replace the
  // job's own.
  return {
    ...read<MassChangeTarget>(JobData),
    status: WORDS[JobStatus] ?? JobStatus,
    isFailed: JobSchedulerService.isFailedStatus(JobStatus),
    isDone: JobSchedulerService.isCompleteStatus(JobStatus),
    message: JobMessage ?? '',
  };
}

/** An empty panel that contains only the change. Undefined if the systems are of an unknown class. */
async function panelWith(change: Partial<MassChange>): Promise<Panel | undefined> {
  // The class name comes from stored JSON and the cast checks nothing, so the lookup can give
  // undefined.
  const kind = SYSTEM_CLASSES[change.panel_hardware_class as ClassName];
  if (!kind) return undefined;
  // The definition belongs to the model listed for the class, such as ZN40 for ZN, while the panel
  // below takes model and version from the change.
  const definition = await PanelDefinitionService.generateHighestVersion(kind.model, false);
  const concepts = change.concepts as Panel['concepts'];
  const panel = new Panel(null, change.panel_model, change.panel_version, concepts, definition);
  return MassProgrammingService.applyGroupDataToPanel(panel, change as MassChange);
}

/** The changed records and communication paths, each as an entry of its own. */
export function changedRecords(panel: Panel) {
  // A concept without ORDER sorts as 0. Its value may be one record, a list or nothing, which
  // gives one, several or no entries. An entity with the number '02' is titled "Communications
  // Path: 02", one without a number gets the concept's NAME.
  return panel.fullProgrammingConceptsWithDisplay
    .toSorted((one, other) => (one.ORDER ?? 0) - (other.ORDER ?? 0))
    .flatMap(({ key: concept, NAME = '' }) =>
      [panel[concept as 'zone_informations'] ?? []].flat().map((entity) => ({
        concept,
        entity,
        title: entity.number === undefined ? NAME : `Communications Path: ${entity.number}`,
      })),
    );
}

interface MassChangeView {
  readonly group: MassChangeGroup;
  readonly change: Partial<MassChange>;
  readonly report: Partial<GroupReport>;
  readonly panel?: Panel;
  readonly systems: readonly ChangedSystem[];
}

/** One change of many panels, with the result for each of them. */
export function useMassProgrammingView() {
  const { job_id } = useParams<{ job_id: string }>();
  const dealer_id = UserService.dealer_id!;
  const states = useStates();
  return useReading('mass change', async (): Promise<MassChangeView | undefined> => {
    const [[group], jobs] = await Promise.all([
      MassProgrammingService.getMassProgrammingStatus(dealer_id, job_id),
      MassProgrammingService.getMassProgrammingJobPanelsStatus(job_id),
    ]);
    // An empty list leaves group undefined. The reading then ends without a view, and the user is
    // sent to the 404 state.
    if (!group) return void states.closeTo('page.404');
    const change = read<MassChange>(group.GroupData);
    return {
      group,
      change,
      report: read<GroupReport>(group.GroupOutput),
      panel: await panelWith(change),
      systems: jobs.map(systemOf),
    };
  });
}
