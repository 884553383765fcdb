import { watch } from 'vue';

/**
 * Gives up a running sign-in when the user changes the name or the password in its form. Nobody waits for its answer
 * then.
 */
export function untilTyped(user: object, giveUp: () => void) {
  let leave = () => {};
  // Synchronous, because a password manager fills in and sends the form at once. Otherwise its own text would end the
  // sign-in.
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
