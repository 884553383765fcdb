import { lastRun } from '@/common/lib/last-run';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { conceptsFor, type Needs } from '@/common/programming/needs';
import { Panel } from '@/common/programming/panel';
import { screenLeft } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useSystem } from '@/common/systems/use-system';
import { named, tell } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { until } from '@vueuse/core';
import { computed, shallowRef } from 'vue';

/**
 * The programming of the panel in the address, as far as the screen needs it. There once all is read, of a long list its
 * beginning; a screen whose programming can't be had says so and leaves.
 */
export function useProgramming({ needs, loading, failed }: { needs: Needs; loading: string; failed: string }) {
  const { panel_id } = useParams<{ panel_id: string }>();
  const states = useStates();
  const isLeft = lastRun()();
  const system = useSystem(panel_id);
  const entry = computed(() => system.value.panel!);
  const panel = shallowRef<Panel>();

  async function load(): Promise<void> {
    const { hardware_model, software_version } = entry.value;
    const defining = PanelDefinitionService.generate(hardware_model, software_version);
    const definition = await named('error getting panel definition', defining);
    const read = new Panel(panel_id, hardware_model!, software_version!, conceptsFor(needs, entry.value), definition);
    const show = () => {
      if (panel.value) return;
      UserService.conceptsWithDisplay = read.conceptsWithDisplay;
      panel.value = read;
      runForeignConceptRules(read);
    };
    await named(failed, read.fetchAllConcepts(show));
    show();
  }

  /** One step, however many want to leave. */
  let isLeaving = false;
  function leave(): void {
    if (!isLeaving) states.back();
    isLeaving = true;
  }
  const loaded = load().catch((failure) => {
    if (!isLeft()) tell(failure);
    leave();
  });
  // A long list shows its beginning while the rest is read.
  void Popups.busy(Promise.race([loaded, until(panel).toBeTruthy(), screenLeft()]), loading, leave);

  return { panel, entry };
}
