import type { Plugin } from 'vite';

const NO_MASKS = `
import { ref } from 'vue';
export const useMaskProps = {};
export default ({ modelValue }) => ({ innerValue: ref(modelValue), hasMask: { value: false } });`;

/** Replacements for parts of Quasar that no screen uses. */
const INSTEAD = {
  // Input masks: our fields have a `format` instead.
  'src/components/input/use-mask.js': NO_MASKS,
  // Checks of values: our fields use the rules in `common/forms`.
  'src/utils/patterns/patterns.js': 'export const testPattern = {};',
  // File fields: we use `file-button.vue`.
  'src/composables/private.use-file/use-file-dom-props.js': 'export default () => ({});',
  // Icons: we use `common/ui/icon-set.ts`.
  'icon-set/material-icons.js': 'export default {};',
};

/** The texts of widgets that no screen uses, and of the editor: `rich-text-field.vue` brings those that it shows. */
const WORDS = /^ {2}(colorPicker|editor|table|tree|uploader): \{.*?^ {2}\},?\n/gms;

/** Makes the first screen 6 kB smaller. */
export const leaveOut: Plugin = {
  name: 'leave-out',
  apply: 'build',
  enforce: 'pre',
  transform: (code, id) => (id.endsWith('/quasar/lang/en-US.js') ? code.replace(WORDS, '') : null),
  load: (id) => Object.entries(INSTEAD).find(([file]) => id.endsWith(`/quasar/${file}`))?.[1],
};
