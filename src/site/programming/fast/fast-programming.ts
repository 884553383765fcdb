import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { itemsOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { useAsyncState } from '@vueuse/core';
import { reactive, ref, shallowRef } from 'vue';
import type { ProgrammingSession } from '../session/session';
import { complete } from './complete';
import { useSiren } from './siren';
import { readZones, templateOf } from './template';
import { useZoneRows } from './zone-rows';

/** What was edited and is not on the panel, as the user knows it. */
function editsOf(panel: Panel): string[] {
  const nameOf = (concept: ConceptKey, { number, name = '' }: Item) =>
    `${PANEL_CONCEPTS[concept].single_name} ${Number(number)} ${String(name as string).trim()}`.trim();
  return (panel.concepts ?? []).flatMap((concept) => {
    const items = itemsOf(panel, concept);
    if (!items) return panel.changesOf(concept) ? [PANEL_CONCEPTS[concept].data_name] : [];
    const changed = items.filter((item) => item.isNew || panel.isDirty(concept, 'number', item.number));
    return changed.map((item) => nameOf(concept, item));
  });
}

/** A whole panel on one page: the few things that only the technician knows are typed, all else is filled in. */
export function useFastProgramming(session: ProgrammingSession) {
  const { panel } = session;
  const template = templateOf(panel.panel_model);
  const file = useAsyncState(() => readZones(template), [], {
    onError: (json) => alerts.push({ type: 'error', text: 'The zones of this model could not be read', json }),
  });
  const zones = useZoneRows(panel, file.state);
  const siren = useSiren(panel, template.siren);
  const isBusy = ref(false);
  const report = shallowRef<{ readonly sent: readonly string[]; readonly failed: readonly string[] }>();
  guardUnsaved({ isUnsaved: () => zones.isChanged || siren.isChanged, keep: { name: () => 'fast', take: () => [] } });

  async function write(isSaving: boolean): Promise<void> {
    const { entry } = session;
    const dealerKey = UserService.dealerInfo?.app_key;
    await siren.merge();
    const refused = await zones.merge();
    complete(panel, entry, dealerKey);
    const edits = editsOf(panel);
    try {
      await (isSaving ? panel.saveProgramming() : panel.sendProgramming([], true));
    } finally {
      const left = new Set(editsOf(panel));
      report.value = {
        sent: edits.filter((edit) => !left.has(edit)),
        failed: [...refused, ...edits.filter((edit) => left.has(edit))],
      };
      siren.settle();
      zones.settle();
    }
  }

  /** Sends everything to the panel; with `offlineSave` it is kept for one that is offline. */
  async function fastSendAllProgramming(offlineSave: boolean): Promise<void> {
    const { controlSystem } = session;
    report.value = undefined;
    isBusy.value = true;
    try {
      await write(offlineSave);
    } catch (failure) {
      log.debug('The panel has told it', failure);
      return;
    } finally {
      isBusy.value = false;
    }
    // Brings the time of the last command along.
    if (UserService.canEditSystems()) controlSystem.save().catch(log.debug);
  }

  async function retrieve(): Promise<void> {
    const words = 'What you changed here is not sent yet. The programming of the panel takes its place.';
    const wouldLose = session.changes.size > 0 || zones.wouldLose || siren.isChanged;
    if (wouldLose && !(await Popups.confirm('Discard Changes?', words, 'Retrieve', { danger: true }))) return;
    report.value = undefined;
    isBusy.value = true;
    try {
      await panel.refresh();
      siren.takeBack();
      zones.takeBack();
    } catch (failure) {
      log.debug('The panel has told it', failure);
    } finally {
      isBusy.value = false;
    }
  }

  return reactive({
    file,
    zones,
    siren,
    isBusy,
    /** What became of the last send. */
    report,
    fastSendAllProgramming,
    retrieve,
  });
}
