import { sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { isSetUpBySim } from '@/common/config/panel-models';
import type { ControlSystemEditor } from './editor';
import { isCellular } from './model-rules';
import { arePlansChosen } from './plans';

/** The plan of the SIM, and what else the cellular service stores about the system. A save changes these first. */
export function simRegistration(editor: ControlSystemEditor) {
  const { cellular, controlSystem } = editor;
  /** The reason why the SIM was not changed. */
  let refusal: string | undefined;
  /** Whether a plan was chosen for a SIM that is not active yet. The cellular service only takes it with the activation. */
  let isPlanWaiting = false;

  const isPlanChosen = () => !isSetUpBySim(editor.panel.programming_type) && arePlansChosen(cellular);

  function isChanged(): boolean {
    const { sim, cellular_available } = cellular;
    const { panel, pristineControlSystem: before } = editor;
    const isOurs = sim.isAvailable && cellular.status.toLowerCase() === 'active' && cellular_available;
    if (!isCellular(panel) || !isOurs) return false;
    return (
      controlSystem.name !== before.name ||
      !sameId(panel.account_number, before.panel!.account_number) ||
      isPlanChosen() ||
      editor.microSkyvanePlanChanged ||
      cellular.isUnderOtherAccount() // the SIM was moved here, or the panel got another account
    );
  }

  return {
    /** To be called when a save begins. */
    begin(): void {
      isPlanWaiting = isPlanChosen() && ['new', 'inactive'].includes(cellular.status);
      cellular.isModified = false;
    },
    async save(): Promise<void> {
      if (!isChanged()) return;
      const isMeant = isPlanChosen() || editor.microSkyvanePlanChanged || cellular.otherHolder() !== undefined;
      // The cellular service stores the SIM with the system's account, which a colleague may have changed.
      if (!controlSystem.isNew) await named('Error saving Control System', controlSystem.readAgain());
      if (cellular.isLookedUp) refusal = await cellular.modifySIM();
      else if (isPlanChosen()) refusal = 'A colleague has given this system another SIM meanwhile';
      cellular.isModified &&= isMeant; // every save also registers the SIM with the system's name and account
    },

    tellRefusal(what: string): void {
      if (refusal) alerts.push({ type: 'error', text: `${what}: ${refusal}` });
      refusal = undefined;
    },
    tellWaitingPlan(): void {
      if (!isPlanWaiting) return;
      const text = 'The plan of the SIM was not saved. It is sent with "Activate Cellular Device".';
      alerts.push({ type: 'warning', text, stays: true });
    },
  };
}
