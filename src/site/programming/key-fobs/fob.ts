import type { ModelOf } from '@/common/config/panel-models';
import type { Rules } from '@/common/forms/rules';
import { armsByAreas } from '@/common/programming/arming';
import type { Choices } from '@/common/programming/form/entity';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

// The first values of a fob: action, press time, areas and output action of each button.

type Button = readonly [action: string, press: string, areas: string, output: string];
const UNUSED: Button = ['00', '0', '', 'O'];
const PANIC: Button = ['05', '1', '', 'S'];
const arm = (areas: string): Button => ['01', '0', areas, 'S'];
const disarm = (areas: string): Button => ['02', '0', areas, 'S'];

const ALL_AREAS: Readonly<Record<string, string>> = { H: '1,2,3', A: '1,2', N: '1,2,3,4,5,6', G: '1,2,3,4,5,6' };
const FIRST: Readonly<Record<string, (all: string) => readonly Button[]>> = {
  4: (all) => [arm(all), PANIC, arm('1'), disarm(all)],
  2: (all) => [arm(all), UNUSED, UNUSED, disarm(all)],
  1: () => [PANIC, UNUSED, UNUSED, UNUSED],
};

/** The first values of a fob with this number of buttons. Another number means another fob, which has no user yet. */
export function firstValues(armMode: unknown, buttons: unknown): Item {
  const all = ALL_AREAS[String(armMode)];
  const first = all && FIRST[String(buttons)]?.(all);
  if (!first) return {};
  const ofButtons = first.flatMap(([action, press, areas, output], place) => [
    [`action_b${place + 1}`, action],
    [`press_tm${place + 1}`, press],
    [`areas_b${place + 1}`, areas],
    [`out_act_b${place + 1}`, output],
    [`output_b${place + 1}`, '0'],
  ]);
  return { user_num: '', kf_serial: '05', sup_time: '0', buttons: String(buttons), ...Object.fromEntries(ofButtons) };
}

// Buttons

/** The groups of fields for the buttons, in their order, for each number of buttons. */
export const TABS: Readonly<Record<string, readonly string[]>> = {
  1: ['Top'],
  2: ['Top', 'Bottom'],
  4: ['Top', 'Right', 'Left', 'Bottom'],
};

const WITH_OUTPUT = ['05', '06', '07', '08', '09'];
/** Whether the button works a favorite, which can only be switched on. */
export const worksFavorite = (fob: Item, button: number): boolean =>
  WITH_OUTPUT.includes(String(fob[`action_b${button}`])) && String(fob[`output_b${button}`]).startsWith('F');

// Areas

const MODES: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  H: { Home: '1', Sleep: '1,2', Away: '1,2,3' },
  A: { All: '1,2', Perimeter: '1' },
  G: { Home: '1', Sleep: '1,2', Away: '1,2,3' },
};

const listOf = (area: string, most: number, shown: string, placeholder: string) => ({
  pattern: `(${area})([,-](${area})){0,${most - 1}}`,
  placeholder,
  messages: { pattern: `Valid values are any combination of ${shown}.` },
});
const LISTS: Readonly<Record<string, ReturnType<typeof listOf>>> = {
  ZQ580: listOf(String.raw`0?[1-9]|[12]\d|3[0-2]`, 32, '1-32', '1,2,3,4,5,6,7...'),
  ZQ380: listOf('0?[1-9]|1[0-6]', 16, '1-16', '1,2,3,4,5,6,7...'),
  ZQ180: listOf('0?[1-8]', 8, '1,2,3,4,5,6,7,8', '1,2,3,4,5,6,7,8'),
} satisfies Record<ModelOf<'ZQ'>, object>;
const SHORT_LIST = listOf('0?[1-6]', 6, '1,2,3,4,5,6', '1, 2, 3, 4, 5, 6');

/** The areas of a button are chosen by name if the arming mode has names for them. Else their numbers are typed. */
export function areasInput(panel: Panel): Rules & { choices?: Choices } {
  if (armsByAreas(panel)) return LISTS[panel.panel_model ?? ''] ?? SHORT_LIST;
  const choices = MODES[String(panel.system_options?.arm_mode)];
  return choices ? { choices } : {};
}
