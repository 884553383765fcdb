import type { Receiver } from '@/common/api/dealers';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { copy, sameId } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { reactive, ref } from 'vue';

/** So many receivers can a dealer have: their numbers have two digits. */
export const MOST = 99;

/** A new receiver of the dealer in context, or the one in the address. */
export function useReceiverEdit(form: Form) {
  const states = useStates();
  const { receiver_id } = useParams<{ receiver_id?: string }>();
  const dealer_id = UserService.dealer_id!;
  const mayEdit = UserService.canEditDealerSettings();
  form.isReadonly = !mayEdit;
  keepUnsaved(form);

  const receiver = ref<Partial<Receiver>>();
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  let taken: ReadonlySet<number> = new Set();

  async function makeNew(): Promise<Partial<Receiver>> {
    const template = await told('error getting new receiver', DealerReceiversService.getNew());
    const numbers = Array.from({ length: MOST }, (_, place) => place + 1);
    return { ...copy(template), receiver_number: numbers.find((number) => !taken.has(number)) };
  }

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      const all = await told('error getting receiver', DealerReceiversService.getAll());
      const others = all.filter(({ id }) => !sameId(id, receiver_id));
      taken = new Set(others.map((one) => one.receiver_number));
      const found = receiver_id ? all.find(({ id }) => sameId(id, receiver_id)) : await makeNew();
      if (!found) {
        await states.go('page.404');
        return;
      }
      noteRead(found);
      receiver.value = found;
      status.value = 'ready';
    } catch {
      status.value = 'failed'; // told
    }
  }
  void load();

  async function write(edited: Partial<Receiver>): Promise<void> {
    if (!receiver_id) {
      await DealerReceiversService.create(edited);
      return;
    }
    const putOn = editsOf(edited as Receiver);
    await DealerReceiversService.update(putOn(await DealerReceiversService.get(receiver_id)));
  }

  const toList = () => states.closeTo('app.dealer.receivers', { dealer_id });

  return reactive({
    receiver,
    status,
    mayEdit,
    load,
    isFree: (number: unknown) => !taken.has(Number(number)),

    async save(): Promise<void> {
      const change = stateChange;
      const saving = () => worked('error saving receiver', write(receiver.value!));
      if (!(await whileClosed(form, saving))) return;
      form.pristine();
      alerts.push({ type: 'success', text: `${receiver_id ? 'Updated' : 'Created'} receiver` });
      if (stateChange === change) await toList();
    },
    cancel(): void {
      form.pristine();
      void toList();
    },
  });
}
