import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { type AddressEntry, IpResolverService, IpWhitelistService } from '@/common/session/ip-whitelist-service';
import { copy } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { keepToo, typedBefore } from '@/common/ui/leaving';
import { reactive, ref } from 'vue';

interface Rows {
  readonly rows: { key: number; entry: AddressEntry }[];
  readonly removed: AddressEntry[];
}
/** New and removed rows are in no field. They wait under this name while a session ends. */
const ROWS = 'rows of the IP whitelist';

/** Edits the addresses from which the site may be used. They are saved apart from their dealer. */
export function useAllowList(dealerId: Id, stored: readonly AddressEntry[]) {
  const [typed] = typedBefore<Rows>(ROWS);
  let last = Math.max(0, ...(typed?.rows ?? []).map(({ key }) => key));
  const toRow = (entry: AddressEntry) => ({ key: ++last, entry });
  const rows = ref(typed?.rows ?? stored.map((entry) => toRow({ ...entry })));
  const removed = ref(typed?.removed ?? []);
  const take = () => [{ rows: copy(rows.value), removed: copy(removed.value) }];
  keepToo(ROWS, take);

  async function remove(entry: AddressEntry): Promise<void> {
    await IpWhitelistService.deleteDealerWhitelistIp(entry);
    removed.value = removed.value.filter(({ Id }) => Id !== entry.Id);
  }
  /** A new one has its id from the answer, so that the next try changes it. */
  async function write(row: { entry: AddressEntry }): Promise<void> {
    if (row.entry.isNew) row.entry = await IpWhitelistService.createDealerWhitelistIp(row.entry);
    else await IpWhitelistService.updateDealerWhitelistIp(row.entry);
  }

  return reactive({
    rows,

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

    /** Whatever fails, all else is stored. */
    async save(): Promise<void> {
      // First what goes: its address may be needed again.
      const gone = await Promise.allSettled(removed.value.map(remove));
      const kept = await Promise.allSettled(rows.value.map(write));
      const failures = [...gone, ...kept].flatMap((end) => (end.status === 'rejected' ? [end.reason as unknown] : []));
      const double = failures.find((failure) => hasStatus(failure, 409));
      if (double) await named('Error Saving Whitelist. Duplicate IP', Promise.reject(double));
      if (failures.length) await named('Error saving Whitelist IPs.', Promise.reject(failures[0]));
      alerts.push({ type: 'success', text: 'Whitelist IPs Saved' });
    },
  });
}
