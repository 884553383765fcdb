import declared from './declared.json';

/** A parameter may be missing, with the slash before it. */
const PIECES: Readonly<Record<string, string>> = { '/:': '(?:/[^/]+)?', ':': '[^/]*' };
const toPattern = (path: string) =>
  new RegExp(`^${path.replace(/\/?:|[().]/g, (piece) => PIECES[piece] ?? `\\${piece}`)}/?$`);

/** Whether a resource of the front ends declares this call, even if the stand-in has no handler for it. */
export function isDeclared(method: string, path: string): boolean {
  const [, service, rest] = /^\/cloud\/(\w+)(.*)$/.exec(path) ?? [];
  const paths: Record<string, string> = (declared as Record<string, Record<string, string>>)[service] ?? {};
  return Object.entries(paths).some(
    ([declaredPath, methods]) =>
      methods.split(' ').includes(method) && toPattern(declaredPath).test(rest.replace(/%2F/gi, '/')),
  );
}
