/** Makes something for each of thousands of objects once, and finds it again as long as the object lives. */
export function madeOnce<K extends object, V extends object>(make: (from: K) => V): (from: K) => V {
  const made = new WeakMap<K, V>();
  return (from) => {
    const known = made.get(from);
    if (known) return known;
    const fresh = make(from);
    made.set(from, fresh);
    return fresh;
  };
}
