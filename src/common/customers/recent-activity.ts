import { UserService } from '@/common/session/user-service';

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

const MOST_ENTRIES = 5;
const keyOf = (entry: RecentSystem | string) => (typeof entry === 'string' ? entry : entry.id);

/** Stored separately for each user, as several people can share a phone. */
const placeOf = (key: keyof Lists) => `${key}:${UserService.user?.id}`;

/** What the user has recently opened and searched for, newest first. Stays on the device after signing out. */
export const RecentActivityService = {
  props: { storageKeys: { system: 'recentSystemSearches', customer: 'recentCustomerSearches' } },

  getList<Key extends keyof Lists>(key: Key): Lists[Key][] {
    return JSON.parse(localStorage.getItem(placeOf(key)) ?? '[]') as Lists[Key][];
  },

  updateList<Key extends keyof Lists>(key: Key, entry: Lists[Key]): void {
    const others = this.getList(key);
    const old = others.findIndex((one) => keyOf(one) === keyOf(entry));
    if (old >= 0) others.splice(old, 1);
    localStorage.setItem(placeOf(key), JSON.stringify([entry, ...others].slice(0, MOST_ENTRIES)));
  },

  removeSystem(id: number | string): void {
    const others = this.getList('recentSystemSearches').filter((system) => Number(system.id) !== Number(id));
    localStorage.setItem(placeOf('recentSystemSearches'), JSON.stringify(others));
  },
} as const;
