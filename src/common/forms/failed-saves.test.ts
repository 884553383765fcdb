/*
 * Plays a save that fails after its form was left, and checks which message the user gets, at once
 * or after the next sign-in. The order of leaving, failing and the end of the session decides the
 * outcome, so each case is a sequence of these steps. `clearServices` ends the session and
 * `keepForReload` plays the sign-in after it. The failures live in module state, which
 * `forgetUser` empties between cases.
 */
import { clearServices, forgetUser, keepForReload } from '@/common/lib/service';
import { noteChange } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, mayLeave, notePlace } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { showFailureAfterLeaving } from './failed-saves';

const place = (next: string) => ({ next, nextParams: { id: 7 }, current: '', currentParams: {}, extra: {} });

/** A customer is saved. The save fails after the user has left its form. */
function save(isSaving = false, typed: unknown = 'Mill') {
  // Comes before `notePlace`, which has to note the customer's screen as the one to lead back to.
  noteChange(place('customer'));
  const form = effectScope();
  let now = typed;
  const keep = { name: () => 'form', take: () => [now] };
  form.run(() => guardUnsaved({ isUnsaved: () => true, keep, isSaving: () => isSaving }));
  const comeBack = notePlace();
  const fail = (failure: unknown) => showFailureAfterLeaving(failure, 'Mill could not be saved', comeBack);
  function leave(): void {
    form.stop();
    noteChange(place('home'));
  }
  /** The save itself has changed how it is written. */
  const turnInto = (other: unknown) => void (now = other);
  return { fail, leave, turnInto };
}
type Save = ReturnType<typeof save>;
const REFUSED = 'STALE_STATE_CALL'; // what a call throws that was refused because the session has ended

/**
 * Once the session has ended, nobody knows how far the save came, so " could not be " turns into "
 * may not have been ". A failure from before that keeps its plain words.
 */
const [FAILED, IN_DOUBT] = ['Mill could not be saved', 'Mill may not have been saved'];
test.each<[string, (save: Save) => void, string | undefined, unknown?]>([
  ['the session ends before they have read it', ({ leave, fail }) => [leave(), fail(500), clearServices()], FAILED],
  [
    'the save fails because the session has ended',
    ({ leave, fail }) => [leave(), clearServices(), fail(REFUSED)],
    IN_DOUBT,
  ],
  [
    'they have closed the message',
    ({ leave, fail }) => [leave(), fail(500), alerts[0].closed!(), clearServices()],
    undefined,
  ],
  ['the sign-in leads back to the form', ({ leave, fail }) => [clearServices(), leave(), fail(REFUSED)], undefined],
  [
    'the sign-in leads back to the form, where a price is a number by now',
    ({ leave, fail, turnInto }) => [turnInto({ price: 105 }), clearServices(), leave(), fail(REFUSED)],
    undefined,
    { price: '105.00' },
  ],
  [
    'the sign-in leads back to what they have typed there later',
    ({ leave, fail }) => {
      leave();
      const later = save(true, 'Mill Lane');
      clearServices();
      later.leave();
      // The screen is the same, but the session ended with "Mill Lane" in the form. "Mill" is not
      // among the kept texts and would be lost silently, so the user is told. In the case of the
      // price, '105.00' and 105 count as the same text, and no message is needed.
      fail(REFUSED);
    },
    IN_DOUBT,
  ],
  ['another user signs in', ({ leave, fail }) => [leave(), fail(500), clearServices(), forgetUser()], undefined],
])('whether the next sign-in tells users of a failed save: %s', (_, happens, text, typed) => {
  alerts.length = 0;
  happens(save(false, typed));
  // Drops what was shown before the sign-in, so that the messages counted below are those that
  // came again.
  alerts.length = 0;
  keepForReload();
  // The first call has cleared `ended`, so this one must not show the message a second time.
  keepForReload(); // the user's record was read again
  expect(alerts).toMatchObject(text ? [{ text, stays: true }] : []);
  forgetUser();
});

test.each([
  ['believe that the save goes on', true, ['Mill could not be saved']],
  ['have discarded their changes', false, []],
])('who cancels a late question of a save hears that nothing was saved if they %s', async (_, isSaving, told) => {
  alerts.length = 0;
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  const { leave, fail } = save(isSaving);
  await mayLeave();
  leave();
  // A cancelled question is normally silent, as the user knows of it. It is told only if the form
  // was left while it was saving, since the user then expects the save to succeed.
  fail('USER_CANCELLED');
  expect(alerts.map(({ text }) => text)).toEqual(told);
  confirm.mockRestore();
  forgetUser();
});

test('"Show" replaces what was typed there since only after a question, and else comes again', async () => {
  const former = save();
  former.leave();
  alerts.length = 0;
  former.fail(500);
  const later = save(false, 'Mill Lane');
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  // Takes the message out of the list before running its action, so the one found afterwards must
  // be new: the user declined, `goBackTo` did not lead back, and the failure stays unanswered.
  await alerts.splice(0)[0].action!.run();
  expect(confirm).toHaveBeenCalledOnce();
  expect(alerts).toMatchObject([{ text: 'Mill could not be saved', action: { label: 'Show' } }]);
  confirm.mockRestore();
  later.leave();
});
