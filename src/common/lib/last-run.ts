import { getCurrentScope } from 'vue';

/**
 * Late answers have no say: of several runs only the newest counts, and none once the screen that asked is left.
 * `const begin = lastRun();` once, then in each run `const isLate = begin();` and after every wait `if (isLate()) return;`
 */
export function lastRun(): () => () => boolean {
  const screen = getCurrentScope();
  let newest = 0;
  return () => {
    const run = ++newest;
    return () => run !== newest || screen?.active === false;
  };
}
