import { zpad } from '@/common/filters/numbers';
import { findItem } from '@/common/programming/compare';
import { pristineOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { computed, reactive, ref } from 'vue';

const NO_OUTPUT = '000';

/** The wireless siren: an output of the panel, which exists only if the siren has a serial number. */
export function useSiren(panel: Panel, number: number, before?: string) {
  const typed = ref(before);
  const padded = zpad(String(number), 3);
  const output = () => findItem(panel.output_informations, 'number', number);
  const storedOutput = () => findItem(pristineOf(panel, 'output_informations') as Item[] | undefined, 'number', number);
  const serialOf = (siren?: Item) => String((siren?.serial_num ?? '') as string);
  const isChanged = computed(() => typed.value !== undefined && typed.value !== serialOf(storedOutput()));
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

  /** Writes the typed serial number into the panel's programming. Returns the deletion of the output, if there is one. */
  function merge(): Promise<void> | undefined {
    if (!panel.output_informations) return undefined;
    if (serial.value) {
      switchOn();
      return undefined;
    }
    const known = output();
    if (panel.bell_options?.bell_out === padded) panel.bell_options.bell_out = NO_OUTPUT;
    // Only if the serial number was deleted here. An output can also come from the panel without one.
    return known && typed.value !== undefined ? panel.deleteItem('output_informations', known) : undefined;
  }

  return reactive({
    /** The number of the siren's output, as the panel writes it. */
    number: computed(() => String(output()?.number ?? number)),
    typed,
    serial,
    /** Whether the panel has another serial number. */
    isChanged,
    merge,
    /** To be called after a send: forgets the typed number if the panel has accepted it. */
    settle() {
      if (!isChanged.value) typed.value = undefined;
    },
    discardChanges() {
      typed.value = undefined;
    },
  });
}
