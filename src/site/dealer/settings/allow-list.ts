import { hasStatus, HttpFailure } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { EditedRecord } from '@/common/forms/keep-record';
import { withRefusalsAt } from '@/common/forms/refusals';
import { type AddressEntry, IpResolverService, IpWhitelistService } from '@/common/session/ip-whitelist-service';
import { type Edits, isEdited, noteRead, takeEdits, withEdits } from '@/common/lib/record-edits';
import { saveRows } from '@/common/api/save-rows';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { reactive, ref } from 'vue';

interface Row {
  readonly key: number;
  entry: AddressEntry;
}
/** What is kept until the user has signed in again. */
interface Draft {
  readonly rows: readonly { readonly key: number; readonly edits: Edits<AddressEntry> }[];
  readonly removed: AddressEntry[];
}

/** An address can be in the list only once. The cloud may refuse it with the status alone: this adds the message. */
async function unlessListed<T>(saving: Promise<T>): Promise<T> {
  try {
    return await saving;
  } catch (failure) {
    throw hasStatus(failure, 409)
      ? new HttpFailure(409, '', { errors: { IpAddress: 'is in the list already' } })
      : failure;
  }
}

/** Edits the IP addresses from which the site may be used. They are saved separately from their dealer. */
export function useAllowList(dealerId: Id, stored: readonly AddressEntry[]) {
  let last = 0;
  function toRow(entry: AddressEntry): Row {
    noteRead(entry);
    return { key: ++last, entry };
  }
  const rows = ref<Row[]>(stored.map((entry) => toRow({ ...entry })));
  const removed = ref<AddressEntry[]>([]);

  /** For the dialog's form, which has no fields for added and removed rows. */
  const edits: EditedRecord = {
    record: {},
    changes: () => ({
      ...(rows.value.some(({ entry }) => entry.isNew || isEdited(entry)) && { rows: rows.value }),
      ...(removed.value.length && { removed: removed.value }),
    }),
    take: (): Draft => ({
      rows: rows.value.map(({ key, entry }) => ({ key, edits: takeEdits(entry) })),
      removed: removed.value,
    }),
    put(draft: Draft) {
      rows.value = draft.rows.map((row) => ({ key: row.key, entry: withEdits(row.edits) }));
      removed.value = draft.removed;
      last = Math.max(0, ...draft.rows.map(({ key }) => key));
    },
  };

  async function remove(entry: AddressEntry): Promise<void> {
    await IpWhitelistService.deleteDealerWhitelistIp(entry);
    removed.value = removed.value.filter(({ Id }) => Id !== entry.Id);
  }
  /** The new row gets its id from the answer, so that the next try updates it. */
  async function create(row: Row): Promise<void> {
    const creating = unlessListed(IpWhitelistService.createDealerWhitelistIp(row.entry));
    row.entry = await withRefusalsAt(row.entry, creating);
    noteRead(row.entry);
  }
  const change = (entries: readonly AddressEntry[]) =>
    saveRows('allowed address', entries, {
      key: 'Id',
      nameOf: ({ Description, IpAddress }) => Description || IpAddress,
      read: () => IpWhitelistService.getDealerIpWhitelist(dealerId),
      write: (entry) => unlessListed(IpWhitelistService.updateDealerWhitelistIp(entry)),
    });

  return reactive({
    rows,
    edits,

    async addIp(useCurrentIp = false): Promise<void> {
      const entry = await named('No row could be added', IpWhitelistService.newDealerWhitelistIp(dealerId));
      if (useCurrentIp) entry.IpAddress = await named('Your address could not be found', IpResolverService.getIP());
      rows.value.push(toRow(entry));
    },
    deleteIp(key: number): void {
      const gone = rows.value.find((row) => row.key === key)!;
      rows.value = rows.value.filter((row) => row !== gone);
      if (!gone.entry.isNew) removed.value.push(gone.entry);
    },

    /** Saves as much as possible, and reports failures only at the end. */
    async save(): Promise<void> {
      // Deletes first: the user may have added a removed address again.
      const gone = await Promise.allSettled(removed.value.map(remove));
      const existing = rows.value.filter(({ entry }) => !entry.isNew).map(({ entry }) => entry);
      const added = rows.value.filter(({ entry }) => entry.isNew);
      const kept = await Promise.allSettled([change(existing), ...added.map(create)]);
      const failures = [...gone, ...kept].flatMap((end) => (end.status === 'rejected' ? [end.reason as unknown] : []));
      const double = failures.find((failure) => hasStatus(failure, 409));
      if (double) await named('Error Saving Whitelist. Duplicate IP', Promise.reject(double));
      if (failures.length) await named('Error saving Whitelist IPs.', Promise.reject(failures[0]));
      alerts.push({ type: 'success', text: 'Whitelist IPs Saved' });
    },
  });
}
