import { useFollowing } from '@/common/programming/form/put-back';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { toRaw } from 'vue';
import { areasInput, firstValues, worksFavorite } from './fob';

const AREAS = { label: 'Areas', tooltip: 'Select which Area(s) will Arm/Disarm when this button is activated.' };
/** A new fob begins with the first two digits. Without the others the panel would not know it. */
const SERIAL = {
  pattern: String.raw`05\d{6}`,
  messages: { pattern: 'Enter all 8 digits. They begin with 05.' },
};
const STEADY = { choices: { Steady: 'S' }, customDisable: true };

/** The new fobs that have got their first values. */
const begun = new WeakSet<Item>();

/** The fob whose item is open: what follows from a change, and what its fields accept. */
export function useFob(panel: Panel, fob: Item) {
  const begin = () => void Object.assign(fob, firstValues(panel.system_options?.arm_mode, fob.buttons));
  if (fob.isNew && !begun.has(toRaw(fob))) begin();
  begun.add(toRaw(fob));
  /** Another number of buttons means another fob, with settings of its own. Of a new fob it is only the next field. */
  function changeButtons(): void {
    const { user_num, kf_serial } = fob;
    begin();
    if (fob.isNew) Object.assign(fob, { user_num, kf_serial });
  }

  const ofFob = { panel, concept: 'keyfobs', item: fob } as const;
  const fields = Object.keys(firstValues('H', '1')).filter((field) => field !== 'buttons');
  useFollowing({ ...ofFob, field: 'buttons', fields }, changeButtons);
  for (const button of [1, 2, 3, 4]) {
    const action = `out_act_b${button}`;
    for (const field of [`action_b${button}`, `output_b${button}`])
      useFollowing({ ...ofFob, field, fields: [action] }, () => {
        if (worksFavorite(fob, button)) fob[action] = 'S';
      });
  }

  /** Undefined if the definition alone decides on the field. */
  function inputOf(field: string): object | undefined {
    if (field === 'kf_serial') return SERIAL;
    if (field.startsWith('areas_b')) return { ...AREAS, ...areasInput(panel) };
    return field.startsWith('out_act_b') && worksFavorite(fob, Number(field.at(-1))) ? STEADY : undefined;
  }
  return { inputOf };
}
