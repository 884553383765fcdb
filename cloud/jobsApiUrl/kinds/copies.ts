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
/** What is copied, by the name in the job's type. The name also says for which panels it is. */
const COPIED: Readonly<Record<string, ProgrammedConcept>> = {
  ZQ_SCHEDULE: 'time_schedules',
  ARM_SCHEDULE: 'schedules',
  OUT_SCHEDULE: 'output_schedules',
  FAV_SCHEDULE: 'favorite_schedules',
  ZQ_USER: 'user_codes',
  ZN_USER: 'user_codes',
};
/** A sent item without this field can only change an existing one. */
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
 * A job that copies one change of a user or schedule to one panel. The item is found by its number, whatever it is on
 * that panel. A new item gets the next free number when the job runs.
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
      ...(sent && name === 'user_codes' && { redacted: { RemoteJson: JSON.stringify({ user_code: open }) } }),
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
