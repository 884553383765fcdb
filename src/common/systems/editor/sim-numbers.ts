import { log } from '@/common/lib/log';
import { isActive, putFound } from '@/common/sims/system-sim';
import type { ControlSystemEditor } from './editor';
import { isCellular } from './model-rules';
import { storedSystem } from './stored';

/**
 * Before a save: the panel gets the phone number of its SIM, unless the user has typed one. As long as that is unknown,
 * the number of the SIM itself stands in for it.
 */
export async function completeSimNumbers(editor: ControlSystemEditor): Promise<void> {
  const { cellular, controlSystem, panel } = editor;
  const { sim } = cellular;
  const standIn = panel.found_numbers?.comm_address?.to;
  const isOtherSim = panel.sim_identifier && !cellular.isLookedUp;
  const isOfOldSim = isOtherSim && [sim.msisdn, standIn].includes(panel.comm_address);
  const isMissing = !panel.comm_address?.trim() || isOfOldSim;
  const ofSim = isOtherSim
    ? panel.sim_identifier
    : (isActive(cellular.status) && sim.msisdn) || sim.identifier || panel.sim_identifier;
  if (isCellular(panel) && isMissing && ofSim) {
    panel.comm_address = storedSystem(editor).panel?.comm_address ?? ''; // which the found one replaces
    putFound(panel, 'comm_address', ofSim);
  }
  // A SIM that was typed before another connection was chosen belongs to nobody.
  if (!isCellular(panel)) panel.sim_identifier = storedSystem(editor).panel?.sim_identifier ?? null;
  if (controlSystem.isNew || !standIn || standIn !== panel.comm_address || standIn !== sim.identifier) return;
  const number = await cellular.findPhoneNumber().catch(log.debug);
  if (number) panel.comm_address = number;
}
