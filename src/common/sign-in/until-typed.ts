import { watch } from 'vue';

/**
 * A sign-in speaks for what stands in its form. Once another name or password is typed there, it is given up, and nobody
 * waits for its answer.
 */
export function untilTyped(user: object, giveUp: () => void) {
  let leave = () => {};
  // At once: a password manager fills the form in and sends it in one go, and that must not give up what it sends.
  watch(user, () => leave(), { flush: 'sync' });
  return async <Answer>(entering: Promise<Answer>): Promise<Answer | undefined> => {
    const typed = new Promise<undefined>((done) => {
      leave = () => {
        giveUp();
        done(undefined);
      };
    });
    const answer = await Promise.race([entering, typed]);
    leave = () => {};
    return answer;
  };
}
