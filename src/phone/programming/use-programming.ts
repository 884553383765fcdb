import { lastRun } from '@/common/lib/last-run';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { conceptsFor, type Needs } from '@/common/programming/needs';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { screenLeft } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { viewableConcepts } from '@/common/programming/read';
import { UserService } from '@/common/session/user-service';
import { useSystem } from '@/common/systems/use-system';
import { named, showFailure } from '@/common/ui/failures';
import { restoreDrafts, collectDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { until } from '@vueuse/core';
import { computed, shallowRef, watch } from 'vue';

/**
 * The programming of the panel in the address, as far as the screen needs it. `panel` is undefined until it was read;
 * from a long list, the first page is enough. If reading fails, a message says so and the screen goes back.
 */
export function useProgramming({ needs, loading, failed }: { needs: Needs; loading: string; failed: string }) {
  const { panel_id } = useParams<{ panel_id: string }>();
  const states = useStates();
  const system = useSystem(panel_id);
  const entry = computed(() => system.value.panel!);
  const panel = shallowRef<Panel>();

  async function read(isLate: () => boolean): Promise<void> {
    const { hardware_model, software_version } = entry.value;
    const concepts = conceptsFor(needs, entry.value);
    PanelProgrammingService.prefetch(panel_id, viewableConcepts(concepts));
    const defining = PanelDefinitionService.generate(hardware_model, software_version);
    const definition = await named('error getting panel definition', defining);
    const begun = new Panel(panel_id, hardware_model!, software_version!, concepts, definition);
    const show = () => {
      if (panel.value || isLate()) return;
      UserService.conceptsWithDisplay = begun.conceptsWithDisplay;
      panel.value = begun;
      runForeignConceptRules(begun);
    };
    await named(failed, begun.fetchAllConcepts(show));
    show();
  }

  /** Goes back only once, even if reading fails while the user leaves. */
  let isLeaving = false;
  function leave(): void {
    if (!isLeaving) states.back();
    isLeaving = true;
  }
  const begin = lastRun();
  function load(): void {
    const isLate = begin();
    const loaded = read(isLate).catch((failure) => {
      if (isLate()) return;
      showFailure(failure);
      leave();
    });
    // A long list shows its beginning while the rest is read.
    void Popups.busy(Promise.race([loaded, until(panel).toBeTruthy(), screenLeft()]), loading, leave);
  }
  load();
  // The first connection tells the panel's model and firmware. The screen then starts again, and keeps what was typed.
  watch(
    () => [entry.value.hardware_model, entry.value.software_version].join(),
    () => {
      restoreDrafts(collectDrafts());
      panel.value = undefined;
      load();
    },
  );

  return { panel, entry };
}
