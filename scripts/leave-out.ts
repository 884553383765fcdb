import type { Plugin } from 'vite';

const NO_MASKS = `
import { ref } from 'vue';
export const useMaskProps = {};
export default ({ modelValue }) => ({ innerValue: ref(modelValue), hasMask: { value: false } });`;

/** What stands in place of parts of Quasar that no screen uses. */
const INSTEAD = {
  // What may be typed is the matter of a field's `format`.
  'src/components/input/use-mask.js': NO_MASKS,
  // What a field must hold is the matter of its rules in `common/forms`.
  'src/utils/patterns/patterns.js': 'export const testPattern = {};',
  // A file is chosen by `file-button.vue`.
  'src/composables/private.use-file/use-file-dom-props.js': 'export default () => ({});',
  // Ours are in `common/ui/icon-set.ts`.
  'icon-set/material-icons.js': 'export default {};',
};

/** Words of widgets that no screen has. */
const WORDS = /^ {2}(colorPicker|table|tree|uploader): \{.*?^ {2}\},?\n/gms;

/** 6 kB less for the first screen. */
export const leaveOut: Plugin = {
  name: 'leave-out',
  apply: 'build',
  enforce: 'pre',
  transform: (code, id) => (id.endsWith('/quasar/lang/en-US.js') ? code.replace(WORDS, '') : null),
  load: (id) => Object.entries(INSTEAD).find(([file]) => id.endsWith(`/quasar/${file}`))?.[1],
};
