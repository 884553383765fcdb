import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { allEnded } from '@/common/lib/all-ended';
import { log } from '@/common/lib/log';
import type { Panel } from '@/common/programming/panel';
import { UserService } from '@/common/session/user-service';
import { saveAndFollow } from '@/common/systems/shared-fields';
import { guardUnsaved, takeDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { reactive, ref, shallowRef } from 'vue';
import { sendAllProgramming } from '../session/sending';
import type { ProgrammingSession } from '../session/session';
import { complete } from './complete';
import { useSiren } from './siren';
import { readZones, templateOf } from './template';
import { type TypedRows, useZoneRows } from './zone-rows';

/** The names of all items and records with edits that are not on the panel yet. */
const unsentOf = (panel: Panel): string[] =>
  (panel.concepts ?? []).flatMap((concept) => {
    const { single_name, data_name } = PANEL_CONCEPTS[concept];
    return panel
      .changed(concept)
      .map(({ number, name }) =>
        number === undefined ? data_name : `${single_name} ${Number(number)} ${String((name ?? '') as string)}`.trim(),
      );
  });

/** The name under which typed serial numbers are kept until the user has signed in again. */
const SERIALS = 'serial numbers';
interface Draft {
  readonly zones: TypedRows;
  readonly siren?: string;
}

/** A whole panel on one page. Only what the technician alone can know is typed, all else is filled in. */
export function useFastProgramming(session: ProgrammingSession) {
  const { panel } = session;
  const template = templateOf(panel.panel_model);
  const file = useReading('zones', () => readZones(template));
  const [draft] = takeDrafts<Draft>(SERIALS);
  const zones = useZoneRows(panel, () => file.value ?? [], draft?.zones);
  const siren = useSiren(panel, template.siren, draft?.siren);
  const isBusy = ref(false);
  const report = shallowRef<{ readonly sent: readonly string[]; readonly failed: readonly string[] }>();
  guardUnsaved({
    isUnsaved: () => zones.isChanged || siren.isChanged,
    keep: { name: () => SERIALS, take: (): Draft[] => [{ zones: zones.take(), siren: siren.typed }] },
    isSaving: () => isBusy.value,
  });

  async function write(isSaving: boolean): Promise<void> {
    const { entry } = session;
    const dealerKey = UserService.dealerInfo?.app_key;
    const silencing = siren.merge();
    const { refused, deletions } = await zones.merge();
    const deleting = allEnded([silencing, ...deletions]);
    deleting.catch(() => {}); // whoever waits for it gets the failure
    complete(panel, entry, dealerKey);
    const edits = unsentOf(panel);
    try {
      if (isSaving) await deleting.then(() => saveAndFollow(panel));
      else await sendAllProgramming(panel, deleting);
    } finally {
      const left = new Set(unsentOf(panel));
      report.value = {
        sent: edits.filter((edit) => !left.has(edit)),
        failed: [...refused, ...edits.filter((edit) => left.has(edit))],
      };
      siren.settle();
      zones.settle();
    }
  }

  async function whileBusy(work: () => Promise<void>): Promise<void> {
    report.value = undefined;
    isBusy.value = true;
    try {
      await work();
    } finally {
      isBusy.value = false;
    }
  }

  /** Sends everything to the panel. With `offlineSave` it is only stored in the cloud, for a panel that is offline. */
  async function fastSendAllProgramming(offlineSave: boolean): Promise<void> {
    const { controlSystem } = session;
    await whileBusy(() => write(offlineSave));
    // This also reads the system again, which then contains the time of the last command.
    if (UserService.canEditSystems()) controlSystem.save().catch(log.debug);
  }

  async function retrieve(): Promise<void> {
    const words = 'What you changed here is not sent yet. The programming of the panel takes its place.';
    const wouldLose = session.changes.size > 0 || zones.wouldLose || siren.isChanged;
    if (wouldLose && !(await Popups.confirm('Discard Changes?', words, 'Retrieve', { danger: true }))) return;
    await whileBusy(() => panel.refresh());
    siren.discardChanges();
    zones.discardChanges();
  }

  return reactive({
    file,
    zones,
    siren,
    isBusy,
    /** Which edits the last send has brought to the panel, and which not. */
    report,
    fastSendAllProgramming,
    retrieve,
  });
}
