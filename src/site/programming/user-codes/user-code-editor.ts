import type { Form } from '@/common/forms/form';
import { copy } from '@/common/lib/model';
import { CREDENTIAL_MARK, findItem } from '@/common/programming/compare';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';
import { beginUser, finishUser, isLinkedUser, openUser } from '@/common/programming/user-codes/edit';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { GoogleAnalyticsService } from '@/common/session/google-analytics-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { computed, getCurrentScope, reactive, ref, shallowRef, watch } from 'vue';
import { useCards } from '../credentials/cards';
import { useUserCard } from '../credentials/user-card';
import { useUserCopies } from '../multi-panel/user-copies';
import { useProgrammingSession } from '../session/session';
import { deleteUser, sendUser } from './user-codes';

const LIST = 'app.panel_programming.user_codes';

/** The user in the address, or a new one. It is a copy: the session's panel never holds what was typed and not sent. */
export function useUserCodeEditor(form: Form) {
  const { panel, entry } = useProgrammingSession();
  const { user_number, credential_id } = useParams<{ user_number?: string; credential_id?: string }>();
  const states = useStates();
  const scope = getCurrentScope()!;
  const user = shallowRef<Item>();
  /** The number that it was opened with: of a new one the first that is free. */
  let given: Item['number'];
  const failure = ref('');
  const cards = useCards();
  const card = useUserCard(cards);
  const systems = useUserCopies(() => user.value, !user_number);
  const isClosed = computed(() => !UserService.canEditUserCodes() || isLinkedUser(panel, user.value ?? {}));

  keepUnsaved(form, () => `user code ${user_number ?? 'new'}`);

  function refuse(text: string): undefined {
    alerts.push({ type: 'error', text });
    void states.go(LIST, {}, { replace: true });
  }

  async function create(): Promise<Item | undefined> {
    if (!UserService.canEditUserCodes()) return refuse('You may not add user codes');
    const made = await panel.newItem('user_codes');
    await panel.deleteItem('user_codes', made, false); // only its number and first values count
    GoogleAnalyticsService.trackEvent('usercode', 'create', 'User Code Add button used');
    const begun = copy(made);
    beginUser(panel, begun, 'site');
    if (Number(credential_id)) {
      await cards.whenRead();
      card.choose(credential_id);
      systems.nextManUp = false;
    }
    return begun;
  }

  async function open(): Promise<Item | undefined> {
    const find = () => findItem(panel.user_codes, 'number', user_number);
    if (!find()) await panel.rest.user_codes;
    const held = find();
    if (!held) return refuse(`This system has no user code ${user_number}`);
    if (UserService.canEditUserCodes()) await card.begin(held);
    return copy(held);
  }

  async function begin(): Promise<void> {
    failure.value = '';
    try {
      const begun = await (user_number ? open() : create());
      if (!scope.active || !begun) return;
      openUser(begun);
      given = begun.number;
      user.value = reactive(begun);
      form.isReadonly = isClosed.value;
    } catch (json) {
      if (!scope.active) return;
      failure.value = user_number
        ? 'error retrieving credential for user code'
        : 'Error occurred when attempting to create new user code template.';
      alerts.push({ type: 'error', text: failure.value, json });
    }
  }
  void begin();

  watch(
    () => systems.nextManUp,
    (isOn) => {
      if (isOn && user.value) user.value.number = given;
    },
  );

  function close(): Promise<void> {
    form.pristine();
    return states.closeTo(LIST);
  }

  async function sendOwn(): Promise<boolean> {
    const one = user.value!;
    const before = card.original;
    if (card.isUsed) Object.assign(one, { credential_id: String(card.id), [CREDENTIAL_MARK]: true });
    else delete one[CREDENTIAL_MARK];
    try {
      await sendUser(panel, one);
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error occurred when attempting to Send the data to the system.', json });
      if (card.isUsed) void cards.read(); // a colleague may have given it away
      return false;
    }
    if (before && before.id !== card.id) await cards.drop(before, one);
    if (card.isUsed) void cards.read();
    alerts.push({ type: 'success', text: 'Successfully saved user code' });
    return true;
  }

  /** Nothing is typed meanwhile: the editor makes place when all has arrived. */
  async function deliver(work: () => Promise<boolean>): Promise<void> {
    form.dropRefusals();
    if (!form.check()) return;
    finishUser(panel, entry, user.value!);
    form.isReadonly = true;
    const isDone = await work().finally(() => {
      form.isReadonly = false;
    });
    if (isDone && scope.active) await close();
  }

  return reactive({
    panel,
    entry,
    user,
    failure,
    card,
    systems,
    isClosed,
    begin,
    /** From a code to a card, or back. */
    turn(isCard: boolean): void {
      card.isUsed = isCard;
      systems.nextManUp = false;
      if (isCard) systems.copies.onlyOwn();
      for (const field of ['code', CREDENTIAL_MARK]) delete user.value![field];
    },
    cancel: close,
    send: () => deliver(() => (card.isUsed ? sendOwn() : systems.send(sendOwn))),
    /** Into the cloud's copy, for a panel that is offline. */
    save: () => deliver(() => PanelProgrammingService.whileSaving(panel.panel_id, sendOwn)),
    async destroy(): Promise<void> {
      const own = async () => {
        const isGone = await deleteUser(panel, cards, user.value!);
        if (isGone && card.original) void cards.read();
        return isGone;
      };
      const isDone = await (card.original ? own() : systems.destroy(own));
      if (isDone && scope.active) await close();
    },
    does: computed(() => (user.value?.isNew ? 'New' : isClosed.value ? 'View' : 'Edit')),
  });
}
export type UserCodeEditor = ReturnType<typeof useUserCodeEditor>;
