import { appProperties } from '@/common/config/app-properties';
import { BottomSheet, Dialog, type QDialogOptions } from 'quasar';
import { type App, nextTick } from 'vue';
import type { Choice, Manner } from './popups';

/** A question can come late, when its user is typing elsewhere: the next key must not answer it. */
const isTyping = () =>
  document.activeElement?.matches('textarea, [contenteditable=true], input:not([type=checkbox], [type=radio])') ===
  true;

interface Part {
  install: (into: { $q: unknown; parentApp: App }) => void;
}
const PARTS = [BottomSheet, Dialog] as unknown as Part[];

let opened = 0;
/** Quasar makes each dialog a Vue app of its own. The prefix keeps its ids apart from those of the page. */
const asParent = (app: App) =>
  ({
    config: app.config,
    get _context() {
      return { ...app._context, config: { ...app.config, idPrefix: `question-${++opened}` } };
    },
  }) as App;

/** Adds Quasar's dialogs to an app that was started without them. */
export function install(app: App): void {
  for (const part of PARTS) part.install({ $q: app.config.globalProperties.$q, parentApp: asParent(app) });
}

const isPhone = () => appProperties.type === 'fieldkit';

/** On the phone, buttons are plain words. Its styles arrange them as iOS and Android do. */
const answer = (label: string, danger?: boolean) => ({
  label,
  color: danger ? 'negative' : 'primary',
  ...(isPhone() ? { flat: true } : { unelevated: true }),
});
const refusal = (label: string) => ({ label, ...(isPhone() ? { flat: true } : { outline: true, color: 'dark' }) });

/** The text for screen readers when the dialog opens. */
const spoken = (title: string, text = '') => ({ 'aria-label': [title, text].filter(Boolean).join(' ') });

/** Opens a dialog. Resolves with the answer, or undefined if the user closes the dialog or `until` settles first. */
export const ask = <R, P = void>(
  question: QDialogOptions,
  answered: (picked: P) => R,
  { until, withdrawn }: Pick<Manner, 'until' | 'withdrawn'> = {},
): Promise<R | undefined> =>
  new Promise((done) => {
    let isOpen = true;
    const dialog = Dialog.create(question)
      .onOk((picked: P) => done(answered(picked)))
      .onCancel((reason) => {
        if (reason === 'programmatic') withdrawn?.();
        done(undefined);
      })
      .onDismiss(() => (isOpen = false));
    const showing = nextTick(); // until then Quasar ignores "hide", and would show the dialog after it
    void until?.then(() => showing).then(() => isOpen && dialog.hide());
  });

export const tell = (title: string, message: string, ok: string): Promise<void> =>
  ask({ title, message, ...spoken(title, message), ok: answer(ok) }, () => {});

export async function confirm(
  title: string,
  message: string,
  ok: string,
  { danger, cancel = 'Cancel', ...end }: Manner,
): Promise<boolean> {
  const buttons = {
    ok: answer(ok, danger),
    cancel: refusal(cancel),
    focus: isTyping() ? 'none' : 'cancel',
    noBackdropDismiss: true,
  } as const;
  const isMeant = await ask({ title, message, ...spoken(title, message), ...buttons }, () => true, end);
  return isMeant ?? false;
}

/** Quasar gives the role "list" to an element that holds buttons. */
const asButtons = {
  onShow: () => document.querySelector('.q-bottom-sheet [role="list"]')?.removeAttribute('role'),
};

export async function choose<V>(title: string, choices: readonly Choice<V>[]): Promise<V | undefined> {
  if (!isPhone()) {
    const options = { model: '0', items: choices.map(({ label }, i) => ({ label, value: String(i) })) };
    const question = { title, ...spoken(title), options, ok: answer('OK'), cancel: refusal('Cancel') };
    return ask(question, (picked: string) => choices[Number(picked)].value);
  }
  const actions = choices.map(({ label, icon, danger }, id) => ({
    label,
    icon,
    id,
    classes: danger ? 'text-negative' : '',
  }));
  return new Promise((done) => {
    let picked: V | undefined;
    // The empty entry draws the line before "Cancel".
    const ways = [...actions, {}, { label: 'Cancel' }];
    BottomSheet.create({ message: title, ...spoken(title), ...asButtons, actions: ways })
      .onOk(({ id }: { id?: number }) => {
        if (id !== undefined) picked = choices[id].value;
      })
      .onDismiss(() => done(picked));
  });
}
