/*
 * Loads a receiver for editing, or prepares a new one from a template, and saves it. Each read
 * first collects the numbers that other receivers occupy; both the number proposed for a new
 * receiver and the check `isFree` rely on them. Whether the address has a `receiver_id` decides
 * between updating and creating.
 */
import type { Receiver } from '@/common/api/dealers';
import { saveEdits } from '@/common/api/save-edits';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { copy, sameId } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';

/** The most receivers that a dealer can have, as their numbers have two digits. */
export const MOST_RECEIVERS = 99;

/** Edits the receiver in the address, or a new one of the current dealer. */
export function useReceiverEdit(form: Form) {
  const states = useStates();
  const { receiver_id } = useParams<{ receiver_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  // Empty until the first read has its answer, so until then `isFree` accepts every number.
  let taken: ReadonlySet<number> = new Set();

  async function makeNew(): Promise<Partial<Receiver>> {
    const template = await named('error getting new receiver', DealerReceiversService.getNew(dealer_id));
    const numbers = Array.from({ length: MOST_RECEIVERS }, (_, place) => place + 1);
    // The lowest free number: with 1, 2 and 4 taken this gives 3. If all 99 are taken it is
    // undefined, and the field starts empty.
    const receiver_number = numbers.find((number) => !taken.has(number));
    return { ...copy(template), receiver_number, ip_port: template.ip_port || undefined }; // 0 means that there is none
  }

  async function read(): Promise<Partial<Receiver> | undefined> {
    const all = await DealerReceiversService.getAll(dealer_id);
    // The receiver's own number must not count as taken, or it could not keep it. Those that
    // `mayBeTried` accepts do not block their numbers either.
    const others = all.filter((one) => !sameId(one.id, receiver_id) && !DealerReceiversService.mayBeTried(one));
    taken = new Set(others.map((one) => one.receiver_number));
    // `makeNew` looks at `taken`, so this has to come after the line above.
    const found = receiver_id ? all.find(({ id }) => sameId(id, receiver_id)) : await makeNew();
    if (!found) return void states.closeTo('page.404');
    noteRead(found);
    return reactive(found);
  }
  const receiver = useReading('receiver', read, { failed: 'error getting receiver' });

  async function write(): Promise<unknown> {
    const edited = receiver.value as Receiver;
    if (!receiver_id) return DealerReceiversService.create(dealer_id, edited);
    return saveEdits(`receiver ${receiver_id}`, edited, {
      read: () => DealerReceiversService.get(dealer_id, receiver_id),
      async write(next) {
        await DealerReceiversService.update(next);
      },
    });
  }

  const editor = useEditor(form, {
    mayEdit: UserService.canEditDealerSettings(),
    write,
    name: () => `Receiver ${receiver.value?.receiver_number}`,
    failed: 'error saving receiver',
    saved: () => `${receiver_id ? 'Updated' : 'Created'} receiver`,
    leave: () => states.closeTo('app.dealer.receivers', { dealer_id }),
  });
  // The set compares strictly, so text from a field has to become a number first: "7" would not
  // match 7.
  return { ...editor, receiver, isFree: (number: unknown) => !taken.has(Number(number)) };
}
