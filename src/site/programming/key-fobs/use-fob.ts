import { followChoice } from '@/common/lib/follow-choice';
import { findItem, looselyEqual } from '@/common/programming/compare';
import { incoming, pristineOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { toRaw, watch } from 'vue';
import { areasInput, firstValues, worksFavorite } from './fob';

const AREAS = { label: 'Areas', tooltip: 'Select which Area(s) will Arm/Disarm when this button is activated.' };
const STEADY = { choices: { Steady: 'S' }, customDisable: true };

/** The new fobs that have got their first values. */
const begun = new WeakSet<Item>();

/** The fob whose item is open: what follows from a change, and what its fields accept. */
export function useFob(panel: Panel, fob: Item) {
  const stored = () => (fob.isNew ? undefined : findItem(pristineOf(panel, 'keyfobs') as Item[], 'number', fob.number));
  const isAsStored = (...fields: string[]) => fields.every((field) => looselyEqual(fob[field], stored()?.[field]));

  /** Another number of buttons means another fob, with settings of its own. */
  function begin(): void {
    const sets = firstValues(panel.system_options?.arm_mode, fob.buttons);
    followChoice(fob, { stored: stored(), isStored: isAsStored('buttons'), sets });
  }
  if (fob.isNew && !begun.has(toRaw(fob))) begin();
  begun.add(toRaw(fob));

  function whenEdited<T>(value: () => T, act: (now: T) => void): void {
    watch(value, (now) => !incoming.isMerging && act(now), { flush: 'sync' });
  }
  whenEdited(() => fob.buttons, begin);
  for (const button of [1, 2, 3, 4]) {
    const steady = { [`out_act_b${button}`]: 'S' };
    whenEdited(
      () => worksFavorite(fob, button),
      (isFavorite) => {
        const isStored = isAsStored(`action_b${button}`, `output_b${button}`);
        const [sets, before] = isFavorite ? [steady, {}] : [{}, isStored ? steady : {}];
        followChoice(fob, { stored: stored(), isStored, sets, before });
      },
    );
  }

  /** Undefined if the definition alone decides on the field. */
  function inputOf(field: string): object | undefined {
    if (field.startsWith('areas_b')) return { ...AREAS, ...areasInput(panel) };
    return field.startsWith('out_act_b') && worksFavorite(fob, Number(field.at(-1))) ? STEADY : undefined;
  }
  return { inputOf };
}
