import { isMissing } from '@/common/lib/model';

type Value = string | number | null | undefined;

/** Numbers of zones, areas, outputs and the like are shown and matched as "001". */
export const zpad = (input: Value, n = 0): string => String(input ?? '').padStart(n, '0');

/** An IPv6 address with every group written out. */
export function zpadIPV6(input: string | null | undefined): string {
  if (!input) return '';
  const groupsOf = (text: string) => (text === '' ? [] : text.split(':'));
  const gap = input.indexOf('::');
  const before = gap < 0 ? input.split(':') : groupsOf(input.slice(0, gap));
  const after = gap < 0 ? [] : groupsOf(input.slice(gap + 2));
  const between = gap < 0 ? 0 : Math.max(0, 8 - before.length - after.length);
  return [...before, ...Array<string>(between).fill(''), ...after].map((group) => zpad(group, 4)).join(':');
}

/** "1,2,3,7,8,10" as "1-3,7-8,10". The parts keep their order. */
export function commas_to_range<T>(input: T): T | string | undefined {
  if (isMissing(input)) return undefined;
  if (typeof input !== 'string' || !input.includes(',')) return input;
  const runs: string[][] = [];
  for (const part of input.split(',')) {
    const run = runs.at(-1);
    if (run && parseInt(part, 10) === parseInt(run.at(-1)!, 10) + 1) run.push(part);
    else runs.push([part]);
  }
  return runs.map((run) => (run.length > 1 ? `${run[0]}-${run.at(-1)}` : run[0])).join(',');
}
