import declared from './declared.json';

/** A colon stands for a value that may be missing, with the slash in front of it. */
const PIECES: Readonly<Record<string, string>> = { '/:': '(?:/[^/]+)?', ':': '[^/]*' };
const toPattern = (path: string) =>
  new RegExp(`^${path.replace(/\/?:|[().]/g, (piece) => PIECES[piece] ?? `\\${piece}`)}/?$`);

/** Whether a front end may call this: it is declared, whoever serves it. */
export function isDeclared(method: string, path: string): boolean {
  const [, service, rest] = /^\/cloud\/(\w+)(.*)$/.exec(path) ?? [];
  const paths: Record<string, string> = (declared as Record<string, Record<string, string>>)[service] ?? {};
  return Object.entries(paths).some(
    ([declaredPath, methods]) =>
      methods.split(' ').includes(method) && toPattern(declaredPath).test(rest.replace(/%2F/gi, '/')),
  );
}
