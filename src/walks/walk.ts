import { transport } from '@/common/api/http';
import { isLargePanel } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { untilWorkEnds } from '@/common/lib/hold-page';
import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { openPanel, programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { openSystem } from '@/common/systems/testing';
import { isSilent, showFailure } from '@/common/ui/failures';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { mount, type VueWrapper } from '@vue/test-utils';
import { Dialog, Loading, Notify, Quasar } from 'quasar';
import { onTestFinished, vi } from 'vitest';
import { UserService } from '@/common/session/user-service';
import { readAlert } from '@/common/ui/alert-text';
import { showAlerts } from '@/common/ui/alerts';
import { makeSwitch, switches } from '../../cloud/core/switches';
import type { World } from '../../cloud/core/world';
import { systems } from '../../cloud/world/systems/systems';
import { openLedger } from './ledger';
import { openTurns } from '../../scripts/watch-turns';

/** The same numbers between 0 and 1 for the same seed. */
function dice(seed: number): () => number {
  let state = Math.imul(seed, 2654435761);
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/**
 * Time passes as soon as everything waits for it: hours take no time, and all that is to happen in them happens in order.
 * It stands still while code is fetched. Returns what fails if anything fails that waited.
 */
function runOwnClock(): Promise<void> {
  vi.useFakeTimers({
    now: new Date(2026, 4, 13, 10, 30),
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  });
  let isOver = false;
  onTestFinished(() => {
    isOver = true;
    vi.useRealTimers();
  });
  async function run(): Promise<void> {
    for (;;) {
      await vi.dynamicImportSettled();
      if (isOver) return;
      vi.advanceTimersToNextTimer();
    }
  }
  return run();
}

/** What people call something, with a number behind it. */
const NAMES = ['ADA', 'BEN', 'GIL', 'IDA', 'NED', 'UMA'];
/** All in a panel that nobody has named here. */
export const NOT_NAMED_HERE = new RegExp(`^(?!\\w+ (${NAMES.join('|')}) \\d+$)`);

/** Looks now and then, like somebody who waits for the screen. */
export async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await wait(1000);
}

/** A world of its own, in which people work at the panels with these ids. */
export async function startWalk(ids: readonly number[], seed: number) {
  const clock = runOwnClock();
  sessionStorage.clear();
  localStorage.clear();
  const cloud = await programmingCloud();
  let world!: World;
  switches.look = makeSwitch('Gives a test the world.', {}, (here) => {
    world = here;
  });
  await cloud.turn('look');
  const customerOf = (id: number) => world.of(systems).get(id)!.customer_id;
  useRouter({
    current: { value: { params: {} } },
    go: () => openSystem(ids[0], customerOf(ids[0])).then(() => true),
  });
  // The other large buildings of a customer call their profiles the same.
  const memory = { profiles: { 1: { name: 'MASTER' }, 2: { name: 'STAFF' } } };
  for (const id of ids.slice(1))
    if (isLargePanel(world.of(systems).get(id)!.panels[0])) await cloud.turn('panel', { id, memory });
  for (const id of ids) {
    if (!world.of(systems).get(id)!.panels[0].arming_system)
      await cloud.me('POST', `jobsApiUrl/api/v1/InitialConnection/${id}`);
    // The cloud begins with what the panels hold.
    await (await openPanel(id, customerOf(id))).refresh(undefined, false);
  }
  // From now on all that people do takes its time.
  await cloud.turn('speed', { factor: 1 });
  Object.assign(PROPS, { pollWaitTime: 1000 });
  const { send } = transport; // as do the lines
  transport.send = async (request) => {
    await wait(500);
    const answer = await send(request);
    await wait(500);
    return answer;
  };
  const ledger = openLedger(world, ids);
  const chance = dice(seed + ids[0] * 131);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(chance() * list.length)];
  const steps: string[] = [];
  /** What happened, for whoever reads about a fault. What belongs to a step begins with spaces. */
  const note = (step: string): void => void steps.push(step);

  let isInHurry = false;
  let whileAsked: (() => Promise<unknown>) | undefined;
  vi.spyOn(Popups, 'confirm').mockImplementation(async (title, text, ok) => {
    if (ok === 'Leave' || ok === 'Discard') {
      note(`   is asked "${title}: ${text}" and answers "${ok}"`);
      return true;
    }
    const isAgreed = chance() < 0.8 || isInHurry || title === 'Send Everything Again?';
    ledger.tell(`${title} ${text}`);
    note(`   is asked "${title}: ${text}" and answers ${isAgreed ? `"${ok}"` : 'no'}`);
    const happens = whileAsked;
    whileAsked = undefined;
    await wait(10_000); // it takes them some seconds to read it
    await happens?.();
    return isAgreed;
  });
  vi.spyOn(Popups, 'tell').mockImplementation(async (title, text) => ledger.tell(`${title} ${text}`));

  /** Who reads the beginning of a long list looks at all of it, later. */
  const beginnings: (() => unknown)[] = [];
  const stopReading = showAlerts((alert) => {
    const { title = '', text } = readAlert(alert) ?? { text: '' };
    // A message of success says nothing about what couldn't go.
    if (alert.type !== 'success') ledger.tell(`${title} ${text}`.trim());
    if (alert.action?.label === 'Show All') beginnings.push(alert.action.run);
  });
  onTestFinished(stopReading);

  // Some questions are dialogs of their own. Whoever reads one agrees.
  mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog, Loading, Notify } }] as never] } });
  const answering = setInterval(() => {
    for (const button of document.querySelectorAll<HTMLButtonElement>('.q-dialog button')) {
      if (!/^(Yes|Close|OK|Continue|Bring Online|Go Online)$/i.test(button.textContent.trim())) continue;
      ledger.tell(button.closest('.q-dialog')!.textContent);
      button.click();
    }
  }, 10_000);
  onTestFinished(() => clearInterval(answering));

  /** The same user signs in again, after the session has ended. */
  async function signIn(): Promise<void> {
    const { user } = await cloud.as(cloud.me.user.email);
    UserService.login(user.email, user.authentication_token);
    UserService.setUser(user);
  }

  const pass = () => wait(600_000);
  let made = 0;
  return {
    cloud,
    world,
    ledger,
    ids,
    /** Most steps are about this panel. */
    id: ids[0],
    customer: customerOf(ids[0]),
    chance,
    pick,
    steps,
    note,
    /** A name that nobody has yet, and a code. */
    newName: (letter: string): string => `${letter}${pick(NAMES)} ${++made}`,
    newCode: (): string => String(5000 + ++made),
    /** Who is in a hurry agrees to everything. */
    async inHurry(work: () => Promise<unknown>): Promise<void> {
      isInHurry = true;
      await work();
      isInHurry = false;
    },
    /** What somebody else does while this user reads the next question. */
    duringNextQuestion(happens: () => Promise<unknown>): void {
      whileAsked = happens;
    },
    signIn,
    /** The session ends over an open page. The same user signs in again, and finds what was typed there. */
    async signInAgain(page: VueWrapper, meanwhile: () => Promise<unknown>, draw: () => Promise<unknown>) {
      const typed = JSON.parse(JSON.stringify([...collectDrafts()])) as [];
      page.unmount();
      UserService.logout();
      await meanwhile();
      await signIn();
      restoreDrafts(typed);
      await draw();
    },
    /** What breaks the promise since the last look. */
    async judge(): Promise<readonly string[]> {
      whileAsked = undefined;
      for (const show of beginnings.splice(0)) await show();
      const { wrong, told } = ledger.judge();
      for (const text of new Set(told)) note(`   was told: ${text}`);
      return wrong;
    },
    /**
     * Takes a step, and lets all end that waits, asks or looks again after it. What never ends is a fault, too: it waits for
     * something that nobody can see.
     */
    async take(step: () => unknown): Promise<void> {
      const isLate = wait(2 * 3_600_000).then(() => {
        const waiting = openTurns().join('\n') || 'nothing has or wants a turn';
        const shown = document.body.textContent;
        throw new Error(
          `This never ended:\n${steps.slice(-30).join('\n')}\n\nWhat waits:\n${waiting}\n\nThe screen shows: ${shown}`,
        );
      });
      try {
        await Promise.race([Promise.resolve(step()).then(pass).then(untilWorkEnds), isLate, clock]);
      } catch (failure) {
        UserService.logout(); // ends what still waits, before the next walk begins
        await Promise.race([pass(), clock]);
        forgetUser();
        throw failure;
      }
    },
    /** Some minutes pass. */
    wait: pass,
    /** Does what a button does: if it fails, the user reads why. Returns whether it was done. */
    press: async (button: string, work: () => Promise<unknown>): Promise<boolean> => {
      note(button);
      try {
        await work();
        return true;
      } catch (failure) {
        showFailure(failure, 'It did not work.');
        note(isSilent(failure) ? '   is given up' : '   fails');
        return false;
      }
    },
  };
}
export type Walk = Awaited<ReturnType<typeof startWalk>>;
