/*
 * Plays two users who send the same item at nearly the same moment, and checks that the warning
 * names just what was lost. The first table drives watchOvertaking by hand in the order a send
 * uses: watch, write, note the end, read back, look. The second goes through sendProgramming
 * undisturbed and expects only its success message. Both replace the clock, as the look depends on
 * how long the send took.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { PROPS } from '@/common/config/props';
import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { itemsOf, recordOf } from '../concepts';
import type { Sending } from './changes';
import { watchOvertaking } from './overtaken';
import { readAgain } from '../read';
import { programmingCloud } from '../testing';
import type { Item } from '../types';

const EVENT = { profile2: '004' };
const MARIA = { name: 'MARIA' };
/**
 * Moves 002 from the first slot to the second. A colleague who writes it back to the first loses
 * nothing, as slots are compared as a set.
 */
const MOVED = { profile1: '', profile2: '002' };
const BOTH = { profile1: '002', profile2: '003' };
// After the title come what the colleague sends, the milliseconds the send took, the changes told
// as lost, whether the colleague writes before the read back, and what this user sent.
test.each<[string, Item, number, string[], boolean?, Item?]>([
  ['is done before that was read back', { name: 'USER 8' }, 2000, ['User Name of User Code 0008 MARIA'], true],
  ['puts back what was changed', { name: 'USER 8', profile1: '002' }, 2000, ['User Name of User Code 0008 MARIA']],
  ['has typed another name', { name: 'INES' }, 2000, ['User Name of User Code 0008 MARIA']],
  ['has ticked another profile', { profile2: '005' }, 2000, ['Profile 2 of User Code 0008 USER 8'], true, EVENT],
  ['has read that this one is ticked', { name: 'INES', profile2: '001', profile3: '004' }, 2000, [], true, EVENT],
  ['has the profiles in another order', { profile1: '002', profile2: '' }, 2000, [], true, MOVED],
  ['has ticked again what was unticked', BOTH, 2000, ['Profile 1 of User Code 0008 USER 8'], true, { profile1: '003' }],
  ['changes something else', { profile1: '002' }, 2000, []],
  ['could not be so fast', { name: 'USER 8' }, 100, []],
])(
  'a colleague who sends the same user at the same time %s',
  async (...[, theirs, took, told, isFaster, mine = MARIA]) => {
    const { loadPanel, me } = await programmingCloud();
    const panel = await loadPanel(5001, ['user_codes']);
    const put = (user_code: Item) => me('PUT', 'apiUrl/v2/panels/5001/user_codes/0008', { user_code });
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    const noteSent = watchOvertaking(panel, { concepts: ['user_codes'], number: '0008' } as unknown as Sending);
    await put(mine);
    panel.noteWritten('user_codes', { ...panel.pristine.user_codes![7], ...mine });
    // Moves the clock without firing timers, so the send counts as having taken just this long.
    // 100 is below the limit of 500, so nothing is looked up then.
    vi.setSystemTime(Date.now() + took);
    const tellIfOvertaken = noteSent();
    if (isFaster) await put(theirs);
    await readAgain(panel, 'user_codes');
    // Takes its sight of the read back at once, before its first wait, so the later write below is
    // not in it.
    const looking = tellIfOvertaken();
    if (!isFaster) await put(theirs);
    // The look waits twice the send, 4000 for a send of 2000, and the 100 more gets past that.
    await vi.advanceTimersByTimeAsync(2 * took + 100);
    await looking;
    expect(panel.user_codes![7]).toMatchObject(told.length ? theirs : {}); // so that it can be sent again
    expect(alerts.map(({ text }) => /: (.*)\. Send/.exec(text!)?.[1])).toEqual(told);
  },
);

test.each<[ConceptKey, string, string]>([
  ['device_informations', 'zn2_bp_t', '045'],
  ['card_formats', 'sitecode_1', '12'],
  ['system_options', 'ent_dly_1', '045'],
])('a change of the %s that has arrived is not told as lost', async (concept, field, value) => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5001, [concept]);
  await turn('speed', { factor: 1 });
  Object.assign(PROPS, { pollWaitTime: 500 });
  // Jumps from timer to timer, so the minute below costs no real time.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync');
  onTestFinished(() => void vi.useRealTimers());

  (itemsOf(panel, concept)?.[0] ?? recordOf(panel, concept)!)[field] = value;
  await panel.sendProgramming(concept, true);
  // The send ends without waiting for the look, so a warning could still come after it.
  await wait(60_000);
  expect(alerts.map(({ type, text }) => `${type}: ${text}`)).toEqual([expect.stringMatching(/^success/)]);
});
