/*
 * Turns one job of a mass change into delayed work. The checks and the names for the job list are
 * settled when the kind is called, while the panel is changed only in the effect, which belongs to
 * a job of five seconds.
 */
import type { MassChangeTarget } from '@/common/api/jobs';
import type { MassChange } from '@/common/api/templates';
import { mustAnswer } from '../../apiUrl/reach';
import { notFound } from '../../core/errors';
import { type Kind, recordIn } from '../../jobs/job-kinds';
import { panelOf } from '../../panels/panels';
import { applyChange } from '../../panels/templates';

/** Gives one of many panels the settings that its group contains. */
const changeMany: Kind = ({ var: { world, caller } }, _, system, group) => {
  if (!system || !panelOf(world, system.id)) throw notFound();
  const customer = caller.customer(system.customer_id);
  const change = recordIn(group, 'GroupData') as unknown as MassChange;
  const target: MassChangeTarget = { customer_name: customer.name, system_name: system.name };
  return {
    seconds: 5,
    redacted: { JobData: JSON.stringify(target) },
    // mustAnswer comes first, so a panel that does not answer fails the job before any setting is
    // touched.
    effect() {
      mustAnswer(system);
      applyChange(panelOf(world, system.id)!, change);
    },
  };
};

export const kinds: Record<string, Kind> = { MASS_PROG: changeMany };
