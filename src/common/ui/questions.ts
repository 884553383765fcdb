import { BottomSheet, Dialog } from 'quasar';
import type { App } from 'vue';

interface Part {
  install: (into: { $q: unknown; parentApp: App }) => void;
}
const PARTS = [BottomSheet, Dialog] as unknown as Part[];

let opened = 0;
/** Each question is an app of its own, in which Vue's ids begin anew: without a prefix they would be those of the page. */
const asParent = (app: App) =>
  ({
    config: app.config,
    get _context() {
      return { ...app._context, config: { ...app.config, idPrefix: `question-${++opened}` } };
    },
  }) as App;

/** Quasar's questions for an app that has started without them. */
const questions = {
  install(app: App): void {
    for (const part of PARTS) part.install({ $q: app.config.globalProperties.$q, parentApp: asParent(app) });
  },
};

export { BottomSheet, Dialog, questions };
