import { BottomSheet, Dialog } from 'quasar';
import type { App } from 'vue';

interface Part {
  install: (into: { $q: unknown; parentApp: App }) => void;
}
const PARTS = [BottomSheet, Dialog] as unknown as Part[];

/** Quasar's questions for an app that has started without them. */
const questions = {
  install(parentApp: App): void {
    for (const part of PARTS) part.install({ $q: parentApp.config.globalProperties.$q, parentApp });
  },
};

export { BottomSheet, Dialog, questions };
