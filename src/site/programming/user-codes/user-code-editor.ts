import { useEditor } from '@/common/forms/editor';
import { editedRecord } from '@/common/api/keep-edits';
import type { Form } from '@/common/forms/form';
import { keepRecord, together } from '@/common/forms/keep-record';
import { log } from '@/common/lib/log';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { CREDENTIAL_MARK, findItem } from '@/common/programming/compare';
import { takeNews } from '@/common/programming/sending/catch-up';
import { beginNew, openCopy, sendCopy } from '@/common/programming/sending/own-copy';
import { editedItem, noteNumber } from '@/common/programming/form/edited-item';
import { keepDeletedText } from '@/common/programming/item-edits';
import { mustStillBe, numberInsteadOf } from '@/common/programming/items';
import { panelServices } from '@/common/programming/panel-services';
import { fetchConcept } from '@/common/programming/read';
import type { Turn } from '@/common/programming/sending/turns';
import type { Item } from '@/common/programming/types';
import { noteSeen } from '@/common/programming/identity/sight';
import { beginUser, finishUser, isLinkedUser, openUser } from '@/common/programming/user-codes/edit';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { GoogleAnalyticsService } from '@/common/session/google-analytics-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { endSearch } from '@/common/widgets/table/table-state';
import { computed, reactive, watch } from 'vue';
import { useCards } from '../credentials/cards';
import { useUserCard } from '../credentials/user-card';
import { useUserCopies } from '../multi-panel/user-copies';
import { useProgrammingSession } from '../session/session';
import { deleteUser } from './user-codes';

const LIST = 'app.panel_programming.user_codes';

/**
 * Edits the user in the address, or a new one. Works on a copy, so that the session's panel never contains unsent text.
 */
export function useUserCodeEditor(form: Form) {
  const { panel, entry } = useProgrammingSession();
  const { user_number, credential_id } = useParams<{ user_number?: string; credential_id?: string }>();
  const states = useStates();
  /** The number with which the editor was opened. For a new user this is the first free one. */
  let given: Item['number'];

  const deleted = keepDeletedText(panel, 'user_codes', () => form.dirty && user());

  function refuse(text: string): undefined {
    alerts.push({ type: 'error', text });
    void states.closeTo(LIST);
  }

  async function create(): Promise<Item | undefined> {
    if (!UserService.canEditUserCodes()) return refuse('You may not add user codes');
    const begun = await beginNew(panel, 'user_codes');
    GoogleAnalyticsService.trackEvent('usercode', 'create', 'User Code Add button used');
    beginUser(panel, begun, 'site');
    if (Number(credential_id)) {
      if (!cards.reading.value) await cards.reading.read();
      card.choose(begun, credential_id);
      systems.nextManUp = false;
    }
    return begun;
  }

  async function open(): Promise<Item | undefined> {
    const find = () => findItem(panel.user_codes, 'number', user_number);
    if (!find()) await panel.rest.user_codes;
    if (!find()) await fetchConcept(panel, 'user_codes', undefined, 'merge'); // a colleague may have just added them
    if (!find()) return refuse(deleted ?? `This system has no user code ${user_number}`);
    const opened = openCopy(panel, 'user_codes', find()!);
    if (UserService.canEditUserCodes()) await card.begin(opened);
    return opened;
  }

  async function read(): Promise<Item | undefined> {
    const begun = await (user_number ? open() : create());
    if (!begun) return undefined;
    openUser(begun);
    given = begun.number;
    noteRead(begun);
    noteSeen(panel, begun);
    form.isReadonly = isClosed(begun);
    return reactive(begun);
  }
  const reading = useReading('user code', read, {
    failed: user_number
      ? 'error retrieving credential for user code'
      : 'Error occurred when attempting to create new user code template.',
  });
  const user = () => reading.value!;
  const isClosed = (one: Item) => !UserService.canEditUserCodes() || isLinkedUser(panel, one);
  const mayEdit = computed(() => !isClosed(reading.value ?? {}));

  const cards = useCards();
  const card = useUserCard(cards, () => reading.value);
  const systems = useUserCopies(() => reading.value, !user_number);
  watch(
    () => systems.nextManUp,
    (isOn) => {
      if (isOn && reading.value) reading.value.number = given;
    },
  );

  /** Whether the systems choose the number of a new user. */
  const choice = {
    get nextManUp() {
      return systems.nextManUp;
    },
    set nextManUp(isOn) {
      systems.nextManUp = isOn;
    },
  };
  keepRecord(
    form,
    () =>
      reading.value &&
      together({
        user: editedItem(panel, 'user_codes', reading.value, () => lastRead(user())),
        choice: editedRecord(choice, () => ({ nextManUp: !user_number })),
      }),
  );

  async function sendOwn(turn: Turn, isSaving = false): Promise<void> {
    const one = user();
    const before = card.original;
    const isFirst = !isSaving && !panelServices.hasBeenEstablished(panel.panel_id!); // then it is told who is on the panel
    try {
      await sendCopy(panel, 'user_codes', one, { turn, isSaving, opened: hideCodes });
      if (before && before.id !== card.id) await cards.drop(before, one);
    } finally {
      if (card.isUsed) void cards.reading.read(); // a colleague may have assigned it
    }
    if (!isFirst) alerts.push({ type: 'success', text: 'Successfully saved user code' });
  }

  function hideCodes(now: Item): void {
    openUser(now);
    now[CREDENTIAL_MARK] = lastRead(user())![CREDENTIAL_MARK];
  }
  const catchUp = () => takeNews(panel, 'user_codes', user(), hideCodes);
  const readAgain = () => panel.readBeforeCopy('user_codes', user(), hideCodes);
  async function mustStillBeHere(): Promise<void> {
    await mustStillBe(panel, 'user_codes', user(), 'Nothing was deleted.');
    catchUp();
  }
  /** Gives a new user another number if theirs was taken meanwhile, unless the user of this page chooses it. */
  async function takeFreeNumber(): Promise<boolean> {
    const free = await numberInsteadOf(panel, 'user_codes', given);
    if (free === given || user().number !== given) return false;
    given = user().number = free;
    systems.nextManUp = true; // the refusal has switched it off, so that another number can be typed
    return true;
  }
  /** If it fails, the editor shows what the panel has by then: it may be another user. */
  const orCatchUp = (work: Promise<void>) =>
    work.catch((failure: unknown) => {
      catchUp();
      throw failure;
    });
  async function send(sending: () => Promise<void>): Promise<void> {
    finishUser(panel, entry, user());
    const isGiven = user().isNew && systems.nextManUp;
    try {
      await orCatchUp(sending());
    } catch (failure) {
      if (!isGiven || !(await takeFreeNumber().catch(log.debug))) throw failure;
      return send(sending);
    }
    if (!user_number) endSearch(`user codes of ${panel.panel_id}`);
  }
  const editor = useEditor(form, {
    name: () => `The user code ${String((reading.value?.name ?? '') as string)}`.trim(),
    of: () => `user code ${user_number ?? 'new'}`,
    async write() {
      noteNumber(user());
      return send(() => (card.isUsed ? systems.changeHere(sendOwn) : systems.send(sendOwn, readAgain)));
    },
    failed: 'Error occurred when attempting to Send the data to the system.',
    leave: () => states.closeTo(LIST),
    isShownAtOnce: true,
  });

  const isDeletedOnSeveral = computed(() => !card.original && systems.copies.several.length > 0);

  return reactive({
    ...editor,
    panel,
    entry,
    reading,
    isNew: !user_number,
    card,
    systems,
    mayEdit,
    /** Switches from a typed code to a card, or back. */
    turn(isCard: boolean): void {
      if (isCard === card.isUsed) return;
      card.id = null;
      systems.nextManUp = false;
      if (isCard) systems.copies.onlyOwn();
      delete user().code;
      if (isCard) card.give(user());
      else delete user()[CREDENTIAL_MARK];
    },
    /** Stores the user only in the cloud, for a panel that is offline. */
    keep: () => editor.save(undefined, () => send(() => systems.changeHere((turn) => sendOwn(turn, true)))),
    /** In this case `destroy` itself asks, and names who will be deleted. */
    isDeletedOnSeveral,
    async destroy(): Promise<void> {
      const own = (turn: Turn) => deleteUser(panel, cards, user(), turn);
      if (card.original) card.id = card.original.id; // the card that goes with them, even if another one was chosen
      await orCatchUp(card.original ? systems.changeHere(own) : systems.destroy(own, mustStillBeHere));
      editor.cancel();
    },
  });
}
export type UserCodeEditor = ReturnType<typeof useUserCodeEditor>;
