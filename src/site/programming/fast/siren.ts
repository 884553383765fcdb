import { zpad } from '@/common/filters/numbers';
import { findItem } from '@/common/programming/compare';
import { pristineOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { computed, reactive, ref } from 'vue';

const NO_OUTPUT = '000';

/** The wireless siren: an output of the panel, by its serial number. Without one there is no such output. */
export function useSiren(panel: Panel, number: number, before?: string) {
  const typed = ref(before);
  const padded = zpad(String(number), 3);
  const output = () => findItem(panel.output_informations, 'number', number);
  const held = () => findItem(pristineOf(panel, 'output_informations') as Item[] | undefined, 'number', number);
  const serialOf = (siren?: Item) => String((siren?.serial_num ?? '') as string);
  const isChanged = computed(() => typed.value !== undefined && typed.value !== serialOf(held()));
  const serial = computed({
    get: () => typed.value ?? serialOf(output()),
    set: (now) => {
      typed.value = now;
    },
  });

  function switchOn(): void {
    const known = output();
    if (known) {
      known.serial_num = serial.value;
      panel.touch('output_informations', known.number);
      return;
    }
    const siren = { name: 'SIREN 1', number: String(number), out_supv: '3', tripwbell: 'Y', isNew: true };
    panel.output_informations!.push({ ...siren, serial_num: serial.value });
    if (panel.bell_options?.bell_out === NO_OUTPUT) panel.bell_options.bell_out = padded;
  }

  /** Brings what was typed into the panel's programming. Fails when the output can't be deleted. */
  async function merge(): Promise<void> {
    if (!panel.output_informations) return;
    if (serial.value) return switchOn();
    const known = output();
    // One that came without a serial number was not emptied here.
    if (known && typed.value !== undefined) await panel.deleteItem('output_informations', known);
    if (panel.bell_options?.bell_out === padded) panel.bell_options.bell_out = NO_OUTPUT;
  }

  return reactive({
    /** As its output is called in the panel's programming. */
    number: computed(() => String(output()?.number ?? number)),
    typed,
    serial,
    /** The panel doesn't have it like this. */
    isChanged,
    merge,
    /** What the panel holds by now is no edit any more. */
    settle() {
      if (!isChanged.value) typed.value = undefined;
    },
    takeBack() {
      typed.value = undefined;
    },
  });
}
