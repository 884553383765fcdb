import { watch } from 'vue';

/**
 * A sign-in speaks for what stands in its form. Once another name or password is typed there, it is given up, and nobody
 * waits for its answer.
 */
export function untilTyped(user: object, giveUp: () => void): (entering: Promise<void>) => Promise<void> {
  let leave = () => {};
  watch(user, () => leave());
  return async (entering) => {
    const typed = new Promise<void>((done) => {
      leave = () => {
        giveUp();
        done();
      };
    });
    await Promise.race([entering, typed]);
    leave = () => {};
  };
}
