/*
 * Checks that unsaved text survives what happens to its screen, and that leaving asks the right
 * question about it. The first tests mount form fields and carry their text through
 * `collectDrafts` and `restoreDrafts`. The table of screens drives a router with a memory history,
 * whose handlers move text from the list that waits for a screen to the `drafts` that wait for
 * fields. Others register hand-made inputs by `guardUnsaved` and answer the question by a mock or
 * in a drawn dialog. `leaving.ts` holds its state at module level, so tests must clear what they
 * leave.
 */
import { useForm } from '@/common/forms/form';
import { keepUnsaved } from '@/common/forms/keep-text';
import TextField from '@/common/forms/text-field.vue';
import PasswordField from '@/common/forms/password-field.vue';
import Utcdate from '@/common/forms/utcdate.vue';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { type Component, defineComponent, effectScope, h, nextTick, ref } from 'vue';
import { fromText, toText } from '@/common/lib/as-text';
import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { changeHandlers, noteChange, useRouter } from '@/common/router/current';
import { createStateRouter, type StateChange } from '@/common/router/router';
import { StateView } from '@/common/router/state-view';
import { defineStates } from '@/common/router/states';
import { createMemoryHistory } from 'vue-router';
import {
  restoreDrafts,
  goBackTo,
  guardUnsaved,
  mayEnd,
  mayLeave,
  notePlace,
  type NotedPlace,
  collectDrafts,
  placeOf,
  takeDrafts,
  whileKept,
} from './leaving';
import { Popups, whileAsking } from './popups';

// Empties `drafts` alone. Text that waits for a screen outlasts this, so the tests that lead
// between screens also call `forgetUser`.
afterEach(() => restoreDrafts());

/** As it comes back after the end of a session, or a reload of the page. */
const keep = () => fromText(toText([...collectDrafts()])) as NotedPlace['typed'];

/** A screen whose record comes late; its form serves the record `id`. */
function open(id: number) {
  // Undefined until `load`, so the form starts without fields and restored text has to wait for
  // them.
  const record = ref<{ name: string; password: string }>();
  const screen = defineComponent(() => {
    keepUnsaved(useForm(), () => id);
    return () =>
      record.value && [
        h(TextField as Component, {
          name: 'name',
          modelValue: record.value.name,
          'onUpdate:modelValue': (name: string) => (record.value!.name = name),
        }),
        h(PasswordField as Component, {
          name: 'password',
          autocomplete: 'off',
          modelValue: record.value.password,
          'onUpdate:modelValue': (password: string) => (record.value!.password = password),
        }),
      ];
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  async function load() {
    record.value = { name: 'Lodge', password: '' };
    // One tick draws the fields that the record brings; the second lets updates settle which that
    // drawing sets off.
    await nextTick();
    await nextTick();
  }
  return { page, record, load };
}

test('what was typed when a session ended comes back to its own record, passwords never', async () => {
  const before = open(7);
  await before.load();
  const [name, password] = before.page.findAll('input');
  await name.setValue('Boat House');
  await password.setValue('secret');
  // Has to come before the unmount: `collectDrafts` reads the inputs that are still guarded, and
  // the end of a scope removes its input from them.
  const typed = keep();
  before.page.unmount();

  restoreDrafts(typed);
  // Form 8 must leave the text alone, because it waits under the key "form 7". It is then still
  // there for the next mount.
  const other = open(8);
  await other.load();
  expect(other.record.value).toEqual({ name: 'Lodge', password: '' });
  other.page.unmount();

  const back = open(7);
  await back.load();
  expect(back.record.value).toEqual({ name: 'Boat House', password: '' });
  // Text that was put back counts as unsaved again, so a second end of the session would keep it
  // too. The password's entry is matched as some object, not as text.
  expect(collectDrafts().get('form 7')).toMatchObject([
    ['Boat House', 'name'],
    [{}, 'password'],
  ]);
  back.page.unmount();
});

test('half a date stands there again as it was typed, not as an empty field', async () => {
  const screen = defineComponent(() => {
    keepUnsaved(useForm());
    const day = ref<string>('2026-03-04T00:00:00.000Z');
    return () =>
      h(Utcdate as Component, {
        name: 'day',
        modelValue: day.value,
        'onUpdate:modelValue': (now: string) => (day.value = now),
      });
  });
  const show = () => mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  const before = show();
  // "03/0" is no complete date, so no value of the model can stand for it. The draft has to carry
  // the characters themselves.
  await before.get('input').setValue('03/0');
  const typed = keep();
  before.unmount();
  restoreDrafts(typed);
  const back = show();
  await nextTick();
  expect(back.get('input').element.value).toBe('03/0');
  back.unmount();
});

const here = () => ({ next: 'edit', nextParams: { id: '7' } });
const typed = (text: string): NotedPlace => ({ ...here(), typed: [['name', [text]]] });
/**
 * The cases switch these two while the router runs: `load` and `guard` read them anew at each
 * change. The test sets both back at its end.
 */
let isOutOfOrder = false;
let decide = (): false | undefined => undefined;

/** Screens that take a moment to load. The editor is open, and text waits for a part of it that is not drawn yet. */
async function openEditor() {
  const view = { render: () => '' };
  const resolve = {
    async load() {
      // Long enough for a case to step in after 1 ms, while the change is still under way.
      await wait(10);
      if (isOutOfOrder) throw new Error('out of order');
    },
  };
  const table = defineStates({
    home: { url: '/home', view },
    edit: { url: '/edit/:id', view, resolve },
    list: { url: '/list', view, resolve },
  });
  const router = createStateRouter({
    states: table,
    home: 'home',
    notFound: 'home',
    async guard(change) {
      // Called for what it notes: the text that no field has taken by now, which `kept` may hand
      // on later. Whether the change is refused is up to `decide`.
      await mayLeave();
      noteChange(change);
      return decide();
    },
    ...changeHandlers,
    history: createMemoryHistory(),
  });
  router.vueRouter.onError(() => {});
  useRouter(router);
  const page = mount(StateView, { global: { plugins: [router] } });
  await router.vueRouter.isReady();
  // Home is open here, so the text first waits for its screen and moves to `drafts` when the
  // editor opens. No field takes it: each case starts with "Lodge" waiting under "name".
  await goBackTo(typed('Lodge'));
  return { go: (name: 'home' | 'edit' | 'list') => router.go(name, { id: 7 }), router, page };
}
type Screens = Awaited<ReturnType<typeof openEditor>>;
async function fromNewerText(): Promise<void> {
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  const form = effectScope();
  let text = ['Mill'];
  const kept = { name: () => 'name', take: () => text };
  form.run(() => guardUnsaved({ isUnsaved: () => text.length > 0, keep: kept, discard: () => (text = []) }));
  // The editor holds "Lodge" and "Mill", which differs from "Boat House", so `mayLeave` asks. The
  // answer empties `text` and drops "Lodge". The guard calls `mayLeave` again during the reload,
  // but finds nothing unsaved: one question in all.
  await goBackTo(typed('Boat House'));
  expect([confirm.mock.calls.length, text]).toEqual([1, []]);
  form.stop();
  confirm.mockRestore();
}
/**
 * `whileKept` marks the text as lasting. When the screen is left later, what no field took goes on
 * waiting, whereas without a reload it is dropped, as in the first case.
 */
const reload = ({ router }: Screens) =>
  whileKept(placeOf(), async () => {
    await router.reload();
    await router.untilQuiet();
  });

test.each<[string, (screens: Screens) => Promise<unknown>, string[]]>([
  ['another screen is open', ({ go }) => go('list').then(() => go('edit')), []],
  [
    'the next screen has failed',
    async ({ go }) => {
      isOutOfOrder = true;
      await go('list');
    },
    ['Lodge'],
  ],
  [
    'the next screen was refused',
    async ({ go }) => {
      decide = () => false;
      await go('list');
    },
    ['Lodge'],
  ],
  [
    'the user has not waited for the next screen',
    async ({ go, router }) => {
      const going = go('list');
      await wait(1);
      router.stay();
      await going;
    },
    ['Lodge'],
  ],
  ['they are led there once more', () => goBackTo(typed('Boat House')), ['Lodge', 'Boat House']],
  ['they are led there from newer text, and discard that', fromNewerText, ['Boat House']],
  [
    'they would not leave another screen for it, twice',
    async ({ go }) => {
      await go('list');
      decide = () => false;
      await goBackTo(typed('Boat House'));
      // The second call finds an equal place already waiting and adds nothing, else "Boat House"
      // would be found twice.
      await goBackTo(typed('Boat House'));
      decide = () => undefined;
      await go('edit');
    },
    ['Boat House'],
  ],
  [
    'a screen that failed opens later',
    async ({ go }) => {
      await go('home');
      isOutOfOrder = true;
      await goBackTo(typed('Boat House'));
      isOutOfOrder = false;
      // Opening the list takes just the text whose place matches, so "Boat House" stays until the
      // editor opens.
      await go('list');
      await go('edit');
    },
    ['Boat House'],
  ],
  ['it was opened anew', reload, ['Lodge']],
  [
    'it was opened anew, left and opened again',
    async (screens) => {
      await reload(screens);
      await screens.go('list');
      await screens.go('edit');
    },
    ['Lodge'],
  ],
  [
    'a field has taken it after they had left, and they come back',
    async (screens) => {
      await reload(screens);
      const leaving = screens.go('list');
      await wait(1);
      // By now the guard has copied the untaken text. Taking it from `drafts` doesn't change that
      // copy, so "Lodge" still waits for the editor.
      takeDrafts('name');
      await leaving;
      await screens.go('edit');
    },
    ['Lodge'],
  ],
  [
    'they have gone elsewhere while it was opened anew, and come back',
    async (screens) => {
      const reloading = reload(screens);
      await wait(1);
      // Home opens while `whileKept` is still at work, so what it keeps is put among the waiting
      // text under the editor's place, not home's.
      await screens.go('home');
      await reloading;
      await screens.go('edit');
    },
    ['Lodge'],
  ],
  [
    'another user has signed in',
    async (screens) => {
      await reload(screens);
      await screens.go('home');
      forgetUser();
      await screens.go('edit');
    },
    [],
  ],
])('text waits for its fields as long as its screen stands: %s', async (_, happens, found) => {
  const screens = await openEditor();
  await happens(screens);
  expect(takeDrafts('name')).toEqual(found);
  isOutOfOrder = false;
  decide = () => undefined;
  // Clears the waiting text and what is kept of the open screen; the next case would otherwise
  // find them.
  forgetUser();
  screens.page.unmount();
});

type Part = 'clean' | 'typed' | 'saving';
/**
 * Limited to one input, `mayLeave` calls no `discard`, so these cases expect nothing dropped even
 * after "Discard Changes?".
 */
const ofFirst = ([first]: Parameters<typeof guardUnsaved>[0][]) => mayLeave(first);
test.each<[string, Part[], string[], Part[], (parts: Parameters<typeof guardUnsaved>[0][]) => Promise<boolean>]>([
  ['nothing is unsaved', ['clean'], [], [], () => mayLeave()],
  ['there is text', ['clean', 'typed'], ['Discard Changes?'], ['typed'], () => mayLeave()],
  ['all is being saved', ['clean', 'saving'], ['Leave Now?'], [], () => mayLeave()],
  ['text stands beside a save', ['saving', 'typed'], ['Discard Changes?'], ['typed'], () => mayLeave()],
  ['a dialog with text is closed over a save', ['typed', 'saving'], ['Discard Changes?'], [], ofFirst],
  ['a dialog that saves is closed over text', ['saving', 'typed'], ['Leave Now?'], [], ofFirst],
  ['the session is to end during a save', ['saving'], [], [], () => mayEnd()],
  ['the session is to end, and there is text', ['saving', 'typed'], ['Discard Changes?'], ['typed'], () => mayEnd()],
])('leaving asks about what it would drop, and drops no save: %s', async (_, kinds, questions, dropped, leave) => {
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  const left: Part[] = [];
  const parts = kinds.map((kind, at) => ({
    // An input that was discarded is clean from then on, like a form that was reset. The second
    // call of `leave` relies on that.
    isUnsaved: () => kind !== 'clean' && !left.includes(kind),
    isSaving: () => kind === 'saving',
    keep: { name: () => String(at), take: () => [] },
    discard: () => void left.push(kind),
  }));
  const scope = effectScope();
  scope.run(() => parts.forEach(guardUnsaved));
  expect(await leave(parts)).toBe(true);
  expect(left).toEqual(dropped);
  // With "saving" and "typed", the first call discards the text and remembers the save as left, so
  // the second asks nothing. A single dialog with text is not discarded and would be asked about
  // again, so those cases are left out.
  if (leave !== ofFirst) await leave(parts); // a change of screen that is redirected comes here again
  expect(confirm.mock.calls.map(([title]) => title)).toEqual(questions);
  scope.stop();
  confirm.mockRestore();
});

test('only a save that needs no answer is said to go on behind who leaves', async () => {
  // The answer is no, so the save is not remembered as left and the second `mayLeave` has to ask
  // again.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const scope = effectScope();
  scope.run(() =>
    guardUnsaved({ isUnsaved: () => true, isSaving: () => true, keep: { name: () => 'role', take: () => [] } }),
  );
  let answer = () => {};
  const asked = whileAsking(new Promise<void>((done) => (answer = done)));
  // A dialog is open that is not the question about leaving, so the save counts as stuck and is
  // treated like typed text. Once `asked` has ended, the same input counts as a save that goes on.
  await mayLeave();
  answer();
  await asked;
  await mayLeave();
  expect(confirm.mock.calls.map(([title]) => title)).toEqual(['Discard Changes?', 'Leave Now?']);
  scope.stop();
  confirm.mockRestore();
});

test('what is typed on a screen belongs to it, also while the next one loads', async () => {
  const at = (next: string) => ({ next, nextParams: {}, current: 'home' }) as unknown as StateChange;
  noteChange(at('news'));
  changeHandlers.entering(at('news'));
  const { page, load } = open(7);
  await load();
  await page.find('input').setValue('Boat House');
  // From here the change leads to "store" while "news" is still the open place. `placeOf` follows
  // the change and so gets no text; `notePlace` goes by the open place and gets it.
  noteChange(at('store'));
  expect(placeOf()).toEqual({ next: 'store', nextParams: {}, typed: [] });
  expect(notePlace().place).toMatchObject({ next: 'news', typed: [['form 7', [expect.anything()]]] });
  page.unmount();
});

describe('a save that ends while the question about it', () => {
  // The last title belongs to the dialog opened latest, which matters when the question lies above
  // another dialog.
  const title = () => [...document.querySelectorAll('.q-dialog__title')].at(-1)?.textContent;
  const answer = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('.q-dialog button')].find((one) => one.textContent === label)!.click();
  const untilAsked = (question: string) => expect.poll(title).toBe(question);

  test.each<[string, () => Promise<unknown>, isSaved: boolean, then?: () => Promise<unknown>]>([
    ['opens, and fails, leaves the question about the text', nextTick, false, () => untilAsked('Discard Changes?')],
    ['opens, and succeeds, leaves no question', nextTick, true],
    ['is shown, and succeeds, answers it', () => untilAsked('Leave Now?'), true],
  ])('%s', async (_, moment, isSaved, then) => {
    const save = begin();
    const mayGo = mayLeave();
    await moment();
    // The reason for "Leave Now?" ends, so the question is withdrawn and `mayLeave` checks again.
    // After a failure the text is unsaved and gets its own question; after a success nothing is
    // left to ask and the answer is true.
    save.end(isSaved);
    await then?.();
    if (then) answer('Keep Editing');
    expect(await mayGo).toBe(isSaved);
    save.close();
  });

  test('closes after the answer "Stay" moves nobody', async () => {
    const save = begin();
    void Popups.tell('Zone 4', 'An editor, say');
    await untilAsked('Zone 4');
    const mayGo = mayLeave();
    await untilAsked('Leave Now?');
    answer('Stay');
    // The save ends right after the click. The answer false must stand, since just an undefined
    // one makes `mayLeave` check again.
    save.end(true);
    expect(await mayGo).toBe(false);
    save.close();
  });

  function begin() {
    const page = mount({ render: () => '' }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
    // These have to be refs: `askWhile` watches the reason for its question, and would not notice
    // a change of plain variables.
    const [isUnsaved, isSaving] = [ref(true), ref(true)];
    const scope = effectScope();
    const kept = { name: () => 'zone', take: () => [] };
    scope.run(() => guardUnsaved({ isUnsaved: () => isUnsaved.value, isSaving: () => isSaving.value, keep: kept }));
    return {
      end(isSaved: boolean): void {
        // Both change before the watcher runs, so it never sees a save that has ended with its
        // outcome still open.
        isSaving.value = false;
        isUnsaved.value = !isSaved;
      },
      close(): void {
        scope.stop();
        page.unmount();
      },
    };
  }
});
