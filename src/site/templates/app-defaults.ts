import { hasStatus } from '@/common/api/http';
import type { DealerDefaults } from '@/common/api/templates';
import type { Form } from '@/common/forms/form';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService, type New } from '@/common/templates/dealer-defaults-service';
import { alerts } from '@/common/ui/alerts';
import { reactive, ref } from 'vue';

const KINDS = ['services_defaults', 'app_user_defaults'] as const;
type Kind = (typeof KINDS)[number];
type Records = { [K in Kind]?: DealerDefaults[K] | New<DealerDefaults[K]> };

const isNew = (record: object | undefined): boolean => record !== undefined && 'isNew' in record;

/** How the end-user app of new systems starts: what the dealer has stored, or blank records. */
export function useAppDefaults(form: Form) {
  const dealer_id = UserService.dealer_id!;
  const records = reactive<Records>({});
  const status = ref<'loading' | 'failed' | 'ready'>('loading');

  function put(kind: Kind, record: object): void {
    Object.assign(records, { [kind]: record });
    noteRead(record);
  }

  async function read(kind: Kind): Promise<object> {
    try {
      return await DealerDefaultsService.getDealerDefaults(dealer_id, kind, null);
    } catch (failure) {
      if (!hasStatus(failure, 404)) throw failure;
      return DealerDefaultsService.newDealerDefaults(dealer_id, kind);
    }
  }

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      const found = await Promise.all(KINDS.map(read));
      KINDS.forEach((kind, place) => put(kind, found[place]));
      form.pristine();
      status.value = 'ready';
    } catch (json) {
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'Error getting default template', json });
    }
  }
  void load();

  /** On what is there by now: a colleague may have stored the first, or changed it. */
  async function store(kind: Kind): Promise<void> {
    const putOn = editsOf(records[kind] as New<DealerDefaults[Kind]>);
    const { isNew: isFirst, ...record } = putOn(await read(kind));
    const saved = isFirst
      ? await DealerDefaultsService.createDealerDefaults(dealer_id, kind, record)
      : await DealerDefaultsService.updateDealerDefaults(dealer_id, kind, record as DealerDefaults[Kind]);
    put(kind, saved);
  }

  /** All are tried; the first that failed is told. */
  async function inBoth(work: (kind: Kind) => Promise<unknown>, done: string, failed: string): Promise<boolean> {
    const results = await Promise.allSettled(KINDS.map(work));
    const refused = results.find((result) => result.status === 'rejected');
    alerts.push(refused ? { type: 'error', text: failed, json: refused.reason } : { type: 'success', text: done });
    return !refused;
  }

  return reactive({
    records,
    status,
    load,
    async save(): Promise<void> {
      const isSaved = await inBoth(store, 'Hearthview Defaults Saved', 'Error saving Hearthview defaults');
      if (isSaved) form.pristine();
    },
    async clear(): Promise<void> {
      const remove = async (kind: Kind) =>
        isNew(records[kind]) ? undefined : DealerDefaultsService.deleteDealerDefaults(dealer_id, kind);
      await inBoth(remove, 'Hearthview Defaults Cleared', 'Error clearing Hearthview defaults');
      await load();
    },
  });
}
