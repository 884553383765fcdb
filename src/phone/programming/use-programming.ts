import type { LoadedPanel } from '@/common/systems/control-system-model';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { Panel } from '@/common/programming/panel';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { until } from '@vueuse/core';
import { getCurrentScope, shallowRef } from 'vue';
import { conceptsFor } from './concepts-for';

/**
 * The programming of the panel in the address, as far as the screen needs it. There once all is read, of a long list its
 * beginning; a screen whose programming can't be had says so and leaves.
 */
export function useProgramming({ loading, failed }: { loading: string; failed: string }) {
  const { panel_id } = useParams<{ panel_id: string }>();
  const { name } = useCurrentState().value;
  const states = useStates();
  const scope = getCurrentScope()!;
  const panel = shallowRef<Panel>();
  const entry = ControlSystemsService.currentControlSystem.panel as LoadedPanel;

  /** One step, however many want to leave. */
  let isLeaving = false;
  function leave(): void {
    if (isLeaving || !scope.active) return;
    isLeaving = true;
    states.back();
  }
  function giveUp(text: string, json: unknown): void {
    if (scope.active) alerts.push({ type: 'error', text, json });
    leave();
  }

  async function load(): Promise<void> {
    const { hardware_model, software_version } = entry;
    let definition;
    try {
      definition = await PanelDefinitionService.generate(hardware_model, software_version);
    } catch (failure) {
      return giveUp('error getting panel definition', failure);
    }
    const read = new Panel(panel_id, hardware_model!, software_version!, conceptsFor(name, entry), definition);
    const show = () => {
      if (panel.value) return;
      UserService.conceptsWithDisplay = read.conceptsWithDisplay;
      panel.value = read;
      runForeignConceptRules(read);
    };
    try {
      await read.fetchAllConcepts(show);
      show();
    } catch (failure) {
      giveUp(failed, failure);
    }
  }
  // A long list shows its beginning while the rest is read.
  void Popups.busy(Promise.race([load(), until(panel).toBeTruthy()]), loading, leave);

  return { panel, entry, leave };
}
