import { editedFields } from '@/common/api/keep-edits';
import type { EditedRecord } from '@/common/forms/keep-record';
import { isNoted, lastRead, noteRead } from '@/common/lib/record-edits';
import type { SimState, SystemSim } from '@/common/sims/system-sim';

type Plans = Pick<SimState, 'selected_rate_plan' | 'selected_text_plan'>;

/** Chooses plans for the SIM that was looked up. The next look-up shows its own plans again. */
export function choosePlans({ sim }: Pick<SystemSim, 'sim'>, plans: Plans): void {
  const { selected_rate_plan, selected_text_plan } = sim;
  if (!isNoted(sim)) noteRead(sim, { selected_rate_plan, selected_text_plan });
  Object.assign(sim, plans);
}

/** The user's choice of plans. */
export function editedPlans(cellular: Pick<SystemSim, 'sim'>): EditedRecord {
  const { sim } = cellular;
  const edited = editedFields(sim, ['selected_rate_plan', 'selected_text_plan'], () => lastRead(sim) ?? sim);
  return {
    ...edited,
    put(edits) {
      choosePlans(cellular, {});
      edited.put(edits);
    },
  };
}

export const arePlansChosen = (cellular: Pick<SystemSim, 'sim'>): boolean =>
  Object.keys(editedPlans(cellular).changes()).length > 0;
