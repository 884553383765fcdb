/**
 * Takes a session out of the address, before the page loads anything else. To be called when the router has read the
 * address. Returns a function that puts it back, for another try.
 */
export function hideSession(): () => void {
  const { hash } = location;
  const [path, query = ''] = hash.split('?');
  if (!/\bauth_token=/.test(query)) return () => {};
  const rest = query.split('&').filter((pair) => !/^(email|auth_token)=/.test(pair));
  // vue-router stores the address in the state of the entry, too.
  const show = (address: string) => history.replaceState({ ...history.state, current: address.slice(1) }, '', address);
  show(rest.length ? `${path}?${rest.join('&')}` : path);
  return () => show(hash);
}
