import type { Plugin } from 'vite';

const NO_MASKS = `
import { ref } from 'vue';
export const useMaskProps = {};
export default ({ modelValue }) => ({ innerValue: ref(modelValue), hasMask: { value: false } });`;

const NO_RULES = `
import { computed, getCurrentInstance, ref } from 'vue';
export const useValidateProps = {
  modelValue: {},
  error: { type: Boolean, default: null },
  errorMessage: String,
  noErrorIcon: Boolean,
};
export default () => {
  const { props } = getCurrentInstance();
  return {
    isDirtyModel: ref(false),
    hasRules: { value: false },
    hasError: computed(() => props.error === true),
    errorMessage: computed(() => props.errorMessage || null),
    resetValidation() {},
  };
};`;

/** Replacements for parts of Quasar that no screen uses. */
const INSTEAD = {
  // Input masks: our fields have a `format` instead.
  'src/components/input/use-mask.js': NO_MASKS,
  // Checks of values: our fields use the rules in `common/forms`.
  'src/composables/private.use-validate/use-validate.js': NO_RULES,
  // The phone's back button: `common/device` handles it.
  'src/plugins/private.history/History.js': 'export default { add() {}, remove() {}, install() {} };',
  // Dark colors.
  'src/plugins/dark/Dark.js': 'export default { isActive: false, install({ $q }) { $q.dark = this; } };',
  // File fields: we use `file-button.vue`.
  'src/composables/private.use-file/use-file-dom-props.js': 'export default () => ({});',
  // Icons: we use `common/ui/icon-set.ts`.
  'icon-set/material-icons.js': 'export default {};',
};

/** Parts of files that no screen uses. */
const CUTS: Readonly<Record<string, readonly [part: RegExp, instead: string]>> = {
  // The texts of some widgets. Those of the editor are in `rich-text-field.vue`.
  'lang/en-US.js': [/^ {2}(colorPicker|editor|table|tree|uploader): \{.*?^ {2}\},?\n/gms, ''],
  // Pictures of people in messages.
  'src/plugins/notify/Notify.js': [/^import QAvatar .*$/m, 'const QAvatar = undefined;'],
};
const find = <Entry>(entries: Readonly<Record<string, Entry>>, id: string) =>
  Object.entries(entries).find(([file]) => id.endsWith(`/quasar/${file}`))?.[1];

/** Makes the first screen 9 kB smaller. */
export const leaveOut: Plugin = {
  name: 'leave-out',
  apply: 'build',
  enforce: 'pre',
  transform(code, id) {
    const cut = find(CUTS, id);
    return cut ? code.replace(...cut) : null;
  },
  load: (id) => find(INSTEAD, id),
};
