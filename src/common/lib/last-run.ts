import { getCurrentScope } from 'vue';

/**
 * Tells whether an answer comes too late: a newer run has begun, or the user has left the screen.
 *
 * Call `const begin = lastRun();` once. In each run, call `const isLate = begin();` first, and `if (isLate()) return;`
 * after every wait.
 */
export function lastRun(): () => () => boolean {
  const screen = getCurrentScope();
  let newest = 0;
  return () => {
    const run = ++newest;
    return () => run !== newest || screen?.active === false;
  };
}
