import { wait } from '@/common/lib/wait';
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { UserService } from '@/common/session/user-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { openSystem } from '@/common/systems/testing';
import { tellUnsent } from '@/common/systems/tell-unsent';
import { sendAgain } from '@/common/systems/send-again';
import { tryAgain } from '@/site/system/replacement/handover';
import { panelOf } from '../../cloud/panels/panels';
import { changeAgainAndAgain } from './corrections';
import { othersAt } from './others';
import type { Walk } from './walk';

/** Whether the call writes to a panel's programming. */
const isWrite = ({ method, url }: Request) =>
  method !== 'GET' && /v2\/panels\/\d+\/(?!.*(refresh|disconnect|app_features))\w+/.test(url);

type Send = typeof transport.send;
const WAYS = {
  'the cloud has an outage': async () => new Response('', { status: 503 }),
  'answers get lost': async (request: Request, send: Send) => {
    await send(request);
    throw new TypeError('Failed to fetch');
  },
  'the session ends': async () => {
    if (UserService.user) UserService.logout();
    return new Response('', { status: 401 });
  },
} as const;

type Way = keyof typeof WAYS;

/** Does something while all calls go through `pass`. */
async function through(pass: (request: Request, send: Send) => Promise<Response>, work: () => Promise<unknown>) {
  const { send } = transport;
  transport.send = (request) => pass(request, send);
  await work().finally(() => {
    transport.send = send;
  });
}

/** Does something during which nothing gets through any more after some writes. Returns whether there were so many. */
export async function whileCutOff(
  walk: Walk,
  work: () => Promise<unknown>,
  ways = Object.keys(WAYS) as readonly Way[],
): Promise<boolean> {
  const how = walk.pick(ways);
  let left = Math.floor(walk.chance() * 4);
  await through(async (request, send) => {
    if (!isWrite(request) || left-- > 0) return send(request);
    if (left === -1)
      walk.note(`   ${how}, from ${request.method} ${new URL(request.url).pathname.split('/v2/')[1]} on`);
    return WAYS[how](request, send);
  }, work);
  const isCutOff = left < 0;
  if (UserService.user) return isCutOff;
  walk.note('   the same user signs in again');
  await walk.signIn();
  await openSystem(walk.id, walk.customer);
  await tellUnsent();
  return isCutOff;
}

/** Does something during which a colleague adds somebody or something, after some writes. */
export async function whileJoined(walk: Walk, work: () => Promise<unknown>): Promise<void> {
  const list = walk.pick(['user_codes', 'zone_informations'] as const);
  const before = structuredClone(panelOf(walk.world, walk.id)!.own.list(list));
  let left = Math.floor(walk.chance() * 12);
  await through(async (request, send) => {
    const answer = await send(request);
    if (isWrite(request) && left-- === 0 && before.length) await othersAt(walk).add(walk.id, list, before);
    return answer;
  }, work);
}

/** Does something during which the same user goes on with somebody, there or from another system, as soon as they can. */
export async function whileUsed(walk: Walk, work: () => Promise<unknown>, canLeave?: Promise<unknown>): Promise<void> {
  const running = work();
  await Promise.race([canLeave, running]);
  await wait(walk.chance() ** 2 * 60_000);
  await changeAgainAndAgain(walk, 1 + Math.floor(walk.chance() * 2));
  await running;
}

/** The user presses "Send Again", or "Try Again", as long as the program offers it, and may change somebody before that. */
export async function pressAgain(walk: Walk): Promise<void> {
  const { id, chance, press } = walk;
  for (let tries = 0; tries < 3; tries++) {
    if (sendAgain.to[id] && appProperties.type === 'tradewell' && chance() < 0.5) await changeAgainAndAgain(walk, 1);
    const again = sendAgain.to[id];
    if (ReplacePanelService.replacingPanel(id)) await press('   presses "Try Again"', () => tryAgain(id));
    else if (again) await press('   presses "Send Again"', again);
    else return;
  }
}
