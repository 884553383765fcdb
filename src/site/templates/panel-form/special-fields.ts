/*
 * Tells a form where a field departs from its panel definition: another label, other choices or
 * other rules for its text. The name of the field decides this, and for the two output fields the
 * model selects the pattern. A model without an entry still gets the label, with `text` undefined,
 * and a field that needs nothing gets an empty object.
 */
import type { Choices } from '@/common/programming/form/entity';
import type { ImageKind } from './image-editor';

/** How a field differs from what the definition says. */
interface Special {
  readonly label?: string;
  readonly choices?: Choices;
  readonly text?: object;
}

const BELL_ACTIONS: Choices = { Steady: 'S', Pulse: 'P', 'Temporal 3': 'T', 'Temporal 4': '4', None: 'N' };

/**
 * `words` is for a list that reads differently in a sentence; without it, the placeholder also
 * ends both messages.
 */
const output = (pattern: string, placeholder: string, words = placeholder) => ({
  pattern,
  placeholder,
  maxlength: 3,
  messages: { pattern: `Valid values are ${words}.`, maxlength: `Valid values are ${words}.` },
});
/** The valid outputs. A communicator has no such outputs. */
const OUTPUTS: Partial<Record<ImageKind['model'], object>> = {
  ZN40: output('(0{0,2}0|0{0,2}[1-4]|0{0,1}3[1-4]|0{0,1}4[1-4]|F0[1-9]|F1[0-9]|F20)', '0, 1-4, 31-34, 41-44, F01-F20'),
  ZQ580: output(
    '(0{0,3}|0{0,2}[1-6]|4([5-6][0-9]|7[0-4]|[8-9][0-9])|[5-9][0-9][0-9]|D(0[1-9]|1[0-6])|[FG](0[1-9]|1[0-9]|20))',
    '1-6, 450-474, 480-999, D01-D16, G01-G20, F01-F20',
    '1-6, 450-474, 480-999, D01-D16, G01-G20, and F01-F20',
  ),
};

export function specialOf({ model }: ImageKind, field: string): Special {
  if (field === 'hm_per_out') return { label: 'Armed Perimeter/Home Output', text: OUTPUTS[model] };
  if (field === 'all_aw_out') return { label: 'Armed All/Away Output', text: OUTPUTS[model] };
  return field.endsWith('_actn') ? { choices: BELL_ACTIONS } : {};
}
