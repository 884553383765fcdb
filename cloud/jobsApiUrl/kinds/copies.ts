import { mustAnswer } from '../../apiUrl/reach';
import { notFound, refuse } from '../../core/errors';
import { isRecord } from '../../core/records';
import { type Kind, recordIn } from '../../jobs/job-kinds';
import { JobFailure } from '../../jobs/jobs';
import type { ProgrammedConcept } from '../../panels/definitions';
import type { Item } from '../../panels/memory';
import { refusal } from '../../panels/orders';
import { panelOf } from '../../panels/panels';
import { itemKey } from '../../panels/wire';

const COMMANDS = ['ADD', 'UPDATE', 'DELETE'] as const;
/** What is copied, by the name in the job's type: that also tells for which panels it is. */
const COPIED: Readonly<Record<string, ProgrammedConcept>> = {
  ZQ_SCHEDULE: 'time_schedules',
  ARM_SCHEDULE: 'schedules',
  OUT_SCHEDULE: 'output_schedules',
  FAV_SCHEDULE: 'favorite_schedules',
  ZQ_USER: 'user_codes',
  ZN_USER: 'user_codes',
};
/** Without it, what a panel doesn't have yet is not added. */
const ESSENTIAL: Partial<Record<ProgrammedConcept, string>> = { user_codes: 'code', time_schedules: 'name' };

type Order = Parameters<Kind>[1];
const fail = (message: string) => new JobFailure({ code: '-1', message });

function recordSent(job: Order, key: string): Item {
  const sent = recordIn(job, 'RemoteJson')[key];
  if (!isRecord(sent)) throw refuse(422, { RemoteJson: [`holds no ${key}`] });
  return sent;
}

function numberSent({ SelectedItem }: Order): number {
  const number = Number(SelectedItem);
  if (!Number.isInteger(number) || number < 1) throw refuse(422, { SelectedItem: ['is no number'] });
  return number;
}

/**
 * One change of a user or a schedule, sent to several panels, each by a job of its own. It names the item by its number,
 * whatever that is on each of them; a new one gets the number that is free when its turn comes.
 */
function copier(command: (typeof COMMANDS)[number], what: string): Kind {
  const name = COPIED[what];
  const isForLarge = what.startsWith('ZQ');
  return ({ var: { world } }, job, system) => {
    if (!system) throw notFound();
    const sent = command === 'DELETE' ? undefined : recordSent(job, itemKey(name));
    const number = command === 'ADD' ? undefined : numberSent(job);
    const { code: _, user_pin: __, ...open } = sent ?? {};
    return {
      seconds: 5,
      ...(sent && name === 'user_codes' && { told: { RemoteJson: JSON.stringify({ user_code: open }) } }),
      effect() {
        mustAnswer(system);
        const panel = panelOf(world, system.id);
        if (!panel?.own.concept(name) || (panel.kind.family === 'ZQ') !== isForLarge)
          throw fail('The panel is of another kind');
        panel.refresh(name);
        if (!sent) return panel.delete(name, number);
        const { item, errors } = panel.check(name, sent, number);
        if (errors) throw refusal(errors);
        const essential = ESSENTIAL[name];
        if (essential && !item[essential] && (number === undefined || !panel.has(name, number)))
          throw fail(number === undefined ? `${essential} is missing` : `There is no number ${number} on this panel`);
        panel.write(name, item);
      },
    };
  };
}

export const kinds: Record<string, Kind> = Object.fromEntries(
  COMMANDS.flatMap((command) => Object.keys(COPIED).map((what) => [`${command}_${what}_V2`, copier(command, what)])),
);
