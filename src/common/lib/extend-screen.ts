/**
 * Adds the members of a phone page to a shared screen, or replaces members of the same name. The shared screen's own
 * code keeps using its own members. Setting a member changes it where it is defined.
 */
export function extendScreen<B extends object, M extends object>(screen: B, members: M): Omit<B, keyof M> & M {
  const home = (key: PropertyKey) => (key in members ? members : screen);
  return new Proxy(members, {
    get: (_, key) => Reflect.get(home(key), key),
    set: (_, key, value) => Reflect.set(home(key), key, value),
    has: (_, key) => key in home(key),
  }) as never;
}
