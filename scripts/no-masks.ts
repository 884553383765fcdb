import type { Plugin } from 'vite';

const NONE = `
import { ref } from 'vue';
export const useMaskProps = {};
export default ({ modelValue }) => ({ innerValue: ref(modelValue), hasMask: { value: false } });`;

/** Leaves out the masks of Quasar's input, 3 kB of the first screen. What may be typed is the matter of a field's `format`. */
export const noMasks: Plugin = {
  name: 'no-masks',
  apply: 'build',
  enforce: 'pre',
  load: (id) => (id.endsWith('/quasar/src/components/input/use-mask.js') ? NONE : null),
};
