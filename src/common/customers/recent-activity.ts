export interface RecentSystem {
  id: number;
  customer_id: number;
  customer_name: string;
  name: string;
}

interface Lists {
  recentSystemSearches: RecentSystem;
  recentCustomerSearches: string;
}

const MOST = 5;
const keyOf = (entry: RecentSystem | string) => (typeof entry === 'string' ? entry : entry.id);

/** What was opened and searched for last, newest first. It stays on the device, also after signing out. */
export const RecentActivityService = {
  props: { storageKeys: { system: 'recentSystemSearches', customer: 'recentCustomerSearches' } },

  getList<Key extends keyof Lists>(key: Key): Lists[Key][] {
    return JSON.parse(localStorage.getItem(key) ?? '[]') as Lists[Key][];
  },

  updateList<Key extends keyof Lists>(key: Key, entry: Lists[Key]): void {
    const others = this.getList(key);
    const old = others.findIndex((one) => keyOf(one) === keyOf(entry));
    if (old >= 0) others.splice(old, 1);
    localStorage.setItem(key, JSON.stringify([entry, ...others].slice(0, MOST)));
  },

  removeSystem(id: number | string): void {
    const others = this.getList('recentSystemSearches').filter((system) => Number(system.id) !== Number(id));
    localStorage.setItem('recentSystemSearches', JSON.stringify(others));
  },
} as const;
