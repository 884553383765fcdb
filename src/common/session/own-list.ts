import { log } from '@/common/lib/log';
import { UserService } from './user-service';

/**
 * A list that outlasts the end of the program, for each user separately, as several people can share a device. `keyOf`
 * says what an entry is known by.
 */
export function ownList<T>(name: string, keyOf: (entry: T) => number | string) {
  const place = `${name}:${UserService.user?.id}`;
  const all = () => JSON.parse(localStorage.getItem(place) ?? '[]') as T[];
  const without = (key: number | string) => all().filter((one) => String(keyOf(one)) !== String(key));
  /** A browser that stores nothing keeps nothing. That must not stop the work that the list is about. */
  function store(list: () => readonly T[]): void {
    try {
      const left = list();
      if (left.length) localStorage.setItem(place, JSON.stringify(left));
      else localStorage.removeItem(place);
    } catch (failure) {
      log.debug('This browser stores nothing', failure);
    }
  }
  return {
    all,
    add: (entry: T): void => store(() => [...without(keyOf(entry)), entry]),
    drop: (key: number | string): void => store(() => without(key)),
  };
}
