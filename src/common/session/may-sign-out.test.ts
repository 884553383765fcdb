/*
 * Runs `maySignOut` through a table of situations and checks both its answer and the questions
 * asked on the way. Text is guarded inside an effect scope, work is held open by a promise, and a
 * mocked `Popups.confirm` plays the user, the arrival or the failure.
 */
import { holdPage } from '@/common/lib/hold-page';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { maySignOut } from './may-sign-out';

interface Situation {
  isTyped?: boolean;
  isSent?: boolean;
  ends?: 'arrives' | 'fails';
  isClosed?: boolean;
  /**
   * Left out, nobody answers, and the question counts as withdrawn.
   */
  answer?: boolean;
}
test.each<[string, Situation, string[], boolean]>([
  ['nothing is left to do', {}, [], true],
  ['there is text', { isTyped: true }, ['Discard Changes?'], true],
  ['something is being sent, and they leave', { isSent: true, answer: true }, ['Leave Now?'], true],
  ['something is being sent, and they stay', { isSent: true, answer: false }, ['Leave Now?'], false],
  ['everything arrives while they are asked', { isSent: true, ends: 'arrives' }, ['Leave Now?'], true],
  ['something fails while they are asked', { isSent: true, ends: 'fails' }, ['Leave Now?'], false],
  ['they stay as everything arrives', { isSent: true, ends: 'arrives', answer: false }, ['Leave Now?'], false],
  [
    'another screen closes the question',
    { isSent: true, isClosed: true, answer: true },
    ['Leave Now?', 'Leave Now?'],
    true,
  ],
  ['both', { isTyped: true, isSent: true, answer: true }, ['Discard Changes?', 'Leave Now?'], true],
])(
  'who signs out hears what would be lost: %s',
  async (_, { isTyped = false, isSent = false, ends, isClosed = false, answer }, asked, isOut) => {
    const titles: string[] = [];
    const screen = effectScope();
    screen.run(() => guardUnsaved({ isUnsaved: () => isTyped, keep: { name: () => 'form', take: () => [] } }));
    let arrive = () => {};
    const sending = isSent && holdPage(() => new Promise<void>((done) => (arrive = done)));
    vi.spyOn(Popups, 'confirm').mockImplementation(async (title, _text, _ok, how) => {
      titles.push(title);
      if (title === 'Discard Changes?') return true;
      if (ends === 'fails') alerts.push({ type: 'error', text: 'The panel does not answer' });
      if (ends) arrive();
      // Waits until the polling in `maySignOut` has noticed the arrival or the failure.
      if (ends) await how?.until;
      // With `isClosed` only the first question is withdrawn. `maySignOut` then starts over, and
      // the second one gets the answer, hence two titles in that row.
      const isWithdrawn = answer === undefined || (isClosed && titles.length === 1);
      if (isWithdrawn) how?.withdrawn?.();
      return !isWithdrawn && answer;
    });
    expect([await maySignOut(), titles]).toEqual([isOut, asked]);
    // Rows without `ends` still hold the page here, which would leave work running for the next
    // row.
    arrive();
    await sending;
    screen.stop();
  },
);
