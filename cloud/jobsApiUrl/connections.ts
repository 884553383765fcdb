import type { AttemptResult, ConnectionAttempt, ConnectionStatus } from '@/common/api/connections';
import type { PanelEntry } from '@/common/api/systems';
import { notFound, refuse } from '../core/errors';
import { type Call, routeGroup } from '../access/service';
import { atMost, between, check, isDigits, required } from '../core/records';
import type { World } from '../core/world';
import { panelOf } from '../panels/panels';
import { setState, stateOf, type System } from '../world/systems/systems';

const service = routeGroup();

type Kind = 'InitialConnection' | 'ChangeConnectionInfo';

/** The account of a panel at the receiver, and the key for connecting to it. */
interface Account {
  readonly prefix: string;
  readonly account: string;
  readonly key: string;
}

/** One attempt to connect a panel. Its progress follows from the time that has passed. */
interface Run extends Account {
  readonly Id: number;
  readonly kind: Kind;
  readonly panelId: number;
  readonly startedAt: number;
  /** How long all steps take together, in milliseconds. */
  readonly lasts: number;
  /** The number of the strategy that reaches the panel, or 0 if none does. */
  readonly works: number;
  readonly foundAccount: string;
  readonly foundKey: string;
  end?: 'success' | 'fail' | 'cancelled';
  endedAt?: number;
}
const runs = () => new Map<number, Run>();

const SECONDS = 15;
const STRATEGIES = 3;
/** Panel 5014 answers the second strategy, and 5019 none. All others answer the first. */
export const WORKS: Readonly<Record<number, number>> = { 5014: 2, 5019: 0 };
/** A panel with this serial number never answers. */
const DEAD = '00A0DEAD';
/** The share of the time after which each step ends: preparing, connecting, programming, verifying. */
const ENDS = [0.15, 0.6, 0.8, 1];

function progressOf(world: World, { startedAt, endedAt, lasts }: Run): number {
  const now = endedAt ?? world.clock.now();
  return lasts ? Math.min(1, (now - startedAt) / lasts) : 1;
}
/** The progress of one step, from 0 to 1. */
const within = (progress: number, step: number) => {
  const from = step ? ENDS[step - 1] : 0;
  return Math.max(0, Math.min(1, (progress - from) / (ENDS[step] - from)));
};

function attemptsOf({ works, account, key, foundAccount, foundKey, end }: Run, progress: number): ConnectionAttempt[] {
  const tries = works || STRATEGIES;
  const done = within(progress, 1) * tries;
  return Array.from({ length: Math.min(tries, Math.floor(done) + 1) }, (_, place) => {
    const isOver = done >= place + 1;
    const Result = !isOver && !end ? 'running' : place + 1 === works && isOver ? 'Success' : 'Failed to connect';
    const result: AttemptResult = { AttemptNumber: 1, Result, ConnectionType: place ? 'Cell' : 'Persistent' };
    const isOwn = place === 0;
    return {
      Order: place + 1,
      AccountNumber: isOwn ? account : foundAccount,
      RemoteKey: isOwn ? key : foundKey,
      AttemptResults: [result],
    };
  });
}

function describe(world: World, run: Run): ConnectionStatus {
  const progress = progressOf(world, run);
  const step = ENDS.findIndex((end) => progress < end);
  // An attempt can fail only before it has reached the panel.
  const isFailed = run.end === 'fail' || run.end === 'cancelled';
  const isConnected = run.works > 0 && progress >= ENDS[1];
  const resultOf = (number: number) => {
    if (isFailed) return number === 1 ? 'fail' : null;
    return progress >= ENDS[number] ? 'success' : null;
  };
  const status = run.end === 'success' ? 'success' : isFailed ? 'fail' : progress ? 'running' : 'new';
  return {
    JobStatus: status,
    JobMessage: run.end === 'cancelled' ? 'Job cancelled' : null,
    GroupStatus: status,
    CurrentUIStep: isFailed ? 1 : step < 0 ? 3 : step,
    UIStep1Result: resultOf(1),
    UIStep2Result: resultOf(2),
    UIStep3Result: resultOf(3),
    CanBeCancelled: !run.end && !isConnected,
    InitialConnectionAttemptList: progress >= ENDS[0] ? attemptsOf(run, progress) : null,
    SuccessfulConnection: isConnected,
    RetryConnectionAttemptList: null,
    AttemptingReconnect: step === 3,
    WaitPercentComplete: Math.round(within(progress, step === 3 ? 3 : 0) * 100),
    CurrentAttemptPercentComplete: Math.round(((within(progress, 1) * (run.works || STRATEGIES)) % 1) * 100),
    DesiredAccountNumber: run.account,
    ConnectedAccountNumber: isConnected ? run.foundAccount : null,
    AccountNumberChanged: isConnected && progress >= ENDS[2],
    DesiredRemoteKey: run.key,
    ConnectedRemoteKey: isConnected ? run.foundKey : null,
    RemoteKeyChanged: isConnected && progress >= ENDS[2],
  };
}

/** Ends a successful attempt: the panel gets the wanted account and key, and the cloud reads its programming. */
function succeed(world: World, run: Run, system: System): void {
  const [entry] = system.panels;
  const panel = panelOf(world, system.id);
  const { prefix, account, key } = run;
  Object.assign(entry, {
    account_prefix: Number(prefix),
    account_number: Number(account),
    remote_key: key,
  });
  if (run.kind === 'InitialConnection') {
    const isPrepared = !entry.arming_system;
    setState(world, system, 'online');
    panel?.connect({ isPrepared });
  } else panel?.takeAccount();
}

const accountOf = ({ account_prefix, account_number, remote_key }: PanelEntry): Account => ({
  prefix: String(account_prefix ?? ''),
  account: String(account_number ?? ''),
  key: remote_key ?? '',
});

/** The same checks, and the same names of fields, as for saving a system. */
function checkAccount({ prefix, account, key }: Account, isLarge: boolean): void {
  check(
    { 'panels.account_prefix': prefix, 'panels.account_number': account, 'panels.remote_key': key },
    {
      'panels.account_prefix': [required, isDigits, between(1, 99)],
      'panels.account_number': [required, isDigits, between(1, 65_535)],
      'panels.remote_key': [atMost(isLarge ? 16 : 8)],
    },
  );
}

/** The fields of the wanted account that are in the query. */
function askedOf(call: Call): Partial<Account> {
  const { DesiredAccountPrefix, DesiredAccountNumber, DesiredRemoteKey } = call.req.query();
  const asked = { prefix: DesiredAccountPrefix, account: DesiredAccountNumber, key: DesiredRemoteKey };
  return Object.fromEntries(Object.entries(asked).filter(([, value]) => value));
}

const differ = (asked: Partial<Account>, from: Account) =>
  Object.entries(asked).some(([name, value]) => value !== from[name as keyof Account]);

function start(call: Call, kind: Kind): Run {
  const { world, caller } = call.var;
  const system = caller.must('canViewProgramming').system(call.req.param('panel'));
  const [panel] = system.panels;
  if (!panel) throw refuse(422, 'This system has no panel.');
  const [asked, held] = [askedOf(call), accountOf(panel)];
  if (kind === 'ChangeConnectionInfo' || differ(asked, held)) caller.must('canEditSystems');
  const wanted = { ...held, ...asked };
  checkAccount(wanted, panel.hardware_model?.startsWith('ZQ') === true);

  const all = world.of(runs);
  const running = [...all.values()].find((run) => run.panelId === system.id && !run.end);
  if (running?.kind === kind && !differ(asked, running)) return running;
  if (running) throw refuse(409, 'The panel is being connected with other values.');
  const { clock } = world;
  const isDead = stateOf(system) === 'silent' || panel.serial_number === DEAD;
  const works = isDead ? 0 : (WORKS[system.id] ?? 1);
  const run: Run = {
    Id: world.serial(),
    kind,
    panelId: system.id,
    startedAt: clock.now(),
    lasts: clock.lasting(SECONDS),
    works,
    ...wanted,
    foundAccount: panel.arming_system ? String(panel.account_number ?? '') : '12345',
    foundKey: panel.arming_system ? (panel.remote_key ?? '') : '',
  };
  all.set(run.Id, run);
  // If no strategy works, the attempt ends before the steps that follow the connection.
  clock.after(works ? SECONDS : SECONDS * ENDS[1], () => {
    if (run.end) return;
    run.end = 'fail'; // unless it succeeds below
    run.endedAt = clock.now();
    if (!works) return;
    succeed(world, run, system);
    run.end = 'success';
  });
  return run;
}

function runOf(call: Call): Run {
  // One of the clients writes this name with other capitals.
  const query = Object.entries(call.req.query()).find(([name]) => name.toLowerCase() === 'groupid');
  const run = call.var.world.of(runs).get(Number(query?.[1]));
  if (!run || run.panelId !== call.var.caller.system(call.req.param('panel')).id) throw notFound();
  return run;
}

for (const [kind, name] of [
  ['InitialConnection', 'icStatus'],
  ['ChangeConnectionInfo', 'cciStatus'],
] as const) {
  const path = `/api/v1/${kind}/:panel`;
  service.post(path, (call) => call.json({ Id: start(call, kind).Id }));
  service.get(`${path}/Incomplete`, (call) => {
    const { id } = call.var.caller.system(call.req.param('panel'));
    const all = [...call.var.world.of(runs).values()];
    const run = all.find((one) => one.kind === kind && one.panelId === id && !one.end);
    if (!run) throw notFound();
    return call.json({ Id: run.Id });
  });
  service.get(path, (call) => call.json({ [name]: describe(call.var.world, runOf(call)) }));
  service.post(`${path}/Cancel`, (call) => {
    call.var.caller.must(kind === 'ChangeConnectionInfo' ? 'canEditSystems' : 'canViewProgramming');
    const run = runOf(call);
    if (!describe(call.var.world, run).CanBeCancelled)
      return call.json({ Description: 'The job can no longer be cancelled.' });
    run.end = 'cancelled';
    run.endedAt = call.var.world.clock.now();
    return call.json({ Description: 'The job was cancelled.' });
  });
}

export default service;
