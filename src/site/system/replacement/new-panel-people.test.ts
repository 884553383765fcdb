/*
 * Takes thirty cases in which a new panel comes into use: prepared in the office, entered as a new
 * serial number, or put in by replacement. People are added first, then one of several routes
 * connects the panel, while a wrapper around the transport slips in a colleague's actions or cuts
 * the session at the first write. After a cut, the user signs in again and resends. Finally the
 * codes in the panel's memory are compared with the expected ones, and whoever is missing must be
 * named in an alert.
 */
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { agreeToAll } from '@/common/connections/testing';
import { untilWorkEnds } from '@/common/lib/hold-page';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { openPanel, programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { tellUnsent } from '@/common/systems/tell-unsent';
import { openSystem } from '@/common/systems/testing';
import { sendAgain } from '@/common/systems/send-again';
import { alerts } from '@/common/ui/alerts';
import { forceSendAllProgramming, sendAllProgramming } from '@/site/programming/session/sending';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { handOver, tryAgain } from './handover';
import '@/common/systems/connect-prepared';

// Whoever connects a new panel, and whatever happens meanwhile: its people have their own codes there, or are named.

vi.mock('@/common/device/cipher', () => ({
  browserCipher: { encrypt: async (text: string) => text, decrypt: async (text: string) => text },
}));

const CUSTOMER = 2002;
const SERIAL = '00A0BEEF';
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  cloud = await programmingCloud();
  agreeToAll();
});
// Storage is emptied only between cases. Within a case it has to survive the step that stands for
// a closed browser, which drops just what is held in memory.
afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

/** The codes in the panel itself, by name. */
async function people(id: number): Promise<Record<string, string>> {
  const { data } = await cloud.call('GET', `console/memory?panel=${id}`);
  const users = data.filter(({ concept }: { concept: string }) => concept === 'user_codes');
  return Object.fromEntries(users.map(({ fields }: { fields: Record<string, string> }) => [fields.name, fields.code]));
}
/**
 * POST with an empty path creates a system, PUT with an id in the path changes one. The id
 * returned is the system's, and the test uses it as the panel's id too.
 */
async function save(method: 'POST' | 'PUT', path: string, panel: object, more = {}): Promise<number> {
  const control_system = { name: 'Shed', ...more, panels_attributes: [panel] };
  const systems = `apiUrl/v2/customers/${CUSTOMER}/control_systems`;
  return (await cloud.me(method, systems + path, { control_system })).data.control_system.id;
}

const PREPARED = { NINA: '5566', GINA: '5577' };
/** Adds people, in the office if there is no panel yet. */
async function addPeople(id: number, isPrepared: boolean): Promise<void> {
  const panel = await openPanel(id, CUSTOMER);
  // With more, a message would not name all of them at once.
  for (const [name, code] of Object.entries(PREPARED).slice(0, isPrepared ? 2 : 1))
    Object.assign(await panel.newItem('user_codes'), { name, code });
  await (isPrepared ? panel.saveProgramming() : panel.sendProgramming('user_codes'));
}

type Connect = (id: number) => Promise<unknown>;
const NINA = 'NINA BO';
async function renameNina(id: number): Promise<void> {
  const panel = await openPanel(id, CUSTOMER, ['user_codes', 'system_options']);
  panel.user_codes!.find(({ name }) => name === 'NINA')!.name = NINA;
  panel.system_options!.ent_dly_1 = '045';
  await panel.sendProgramming();
}
const PHONE: Connect[] = [
  renameNina,
  (id) => PanelProgrammingService.refresh('zone_informations', { panel_id: id }),
  (id) => InitialConnectionService.ensureConnectionReady(id),
];
const SITE: Connect[] = [
  async (id) => sendAllProgramming(await openPanel(id, CUSTOMER)),
  async (id) => forceSendAllProgramming(await openPanel(id, CUSTOMER)),
  async (id) => (await openPanel(id, CUSTOMER)).refresh(undefined, false),
];
/**
 * The replacement is recorded before handOver, which is given nothing but the panel id. Without
 * any backup the list is empty, so backup and the backupId are undefined.
 */
async function replace(panelId: number, canRestoreUserCodes: boolean): Promise<void> {
  const [backup] = await PanelProgArchiveService.getBackupsForPanel(panelId);
  const serials = {
    newSerialNumber: SERIAL,
    oldSerialNumber: (await openSystem(panelId, CUSTOMER)).panel!.serial_number,
  };
  const replaced = { ...serials, canRestoreUserCodes, initialConnectionCompleted: false };
  ReplacePanelService.setReplacementData({ panelId, action: 'push', isLatest: true, backupId: backup?.Id, replaced });
  await handOver(panelId);
}

const CHANGES = ['prepared', 'new serial number', 'Replace Panel'] as const;
const ENDS = ['goes through', 'is cut off', 'is cut off, and the browser closed'] as const;
/**
 * The lists give 36 combinations, and the filter drops the six prepared ones with a backup. Places
 * are counted after that: 0 to 5 are prepared, 6 to 17 have a new serial number, 18 to 29 are
 * replaced. A combination more or less shifts the places, and with them the app type, the route
 * and whether ZOE joins.
 */
const cases = CHANGES.flatMap((change) =>
  [false, true].flatMap((hasBackup) =>
    [false, true].flatMap((isStored) => ENDS.map((end) => ({ change, hasBackup, isStored, end }))),
  ),
)
  .filter(({ change, hasBackup }) => change !== 'prepared' || !hasBackup)
  .map((one, place) => ({ ...one, place, isJoined: place % 2 > 0 }));

test.each(cases)(
  '$change (backup: $hasBackup, codes stored: $isStored) $end, a colleague adds ZOE: $isJoined',
  async ({ change, hasBackup, isStored, end, place, isJoined }) => {
    const isPrepared = change === 'prepared';
    const services = { services_manager_attributes: { store_user_codes: isStored } };
    const kind = { hardware_model: 'ZNLP', software_version: '182', comm_type: 'persistent' };
    const entry = { ...kind, account_prefix: 1, account_number: 77, online: false };
    const id = isPrepared ? await save('POST', '', entry, services) : 5014;
    if (!isPrepared) await cloud.me('POST', `jobsApiUrl/api/v1/InitialConnection/${id}`);
    await addPeople(id, isPrepared);
    if (hasBackup) await PanelProgArchiveService.createBackup(id);
    // This has to be noted before the new serial number is entered below, while the memory read is
    // still that of the old panel.
    const codes = isPrepared ? PREPARED : await people(id);
    // For Replace Panel this is false, and spreading false adds nothing, so the request carries no
    // serial number; replace brings it in later.
    const serial = change !== 'Replace Panel' && { serial_number: SERIAL, online: true };
    await save('PUT', `/${id}`, { ...serial }, services);
    // The new panel has a user of another customer.
    if (isPrepared) await cloud.turn('panel', { id, memory: { user_codes: { 2: { name: 'TENANT', code: '4711' } } } });

    const { email, auth_token, user, dealerInfo } = UserService;
    const { send } = transport;
    const addZoe = async () => {
      const { data } = await cloud.me('GET', `apiUrl/v2/panels/${id}/user_codes/new`);
      const user_code = { ...data.user_code, name: 'ZOE', code: '7788' };
      await cloud.me('POST', `apiUrl/v2/panels/${id}/user_codes`, { user_code });
    };
    let [isCut, writes, reads] = [end !== 'goes through', 0, 0];
    transport.send = async (request) => {
      // A write is a request other than GET to a panel path with an underscore, such as
      // panels/5014/user_codes. Paths that begin with app_ and refreshes pass through, so they
      // can't use up the first write.
      const isWrite = request.method !== 'GET' && /panels\/\d+\/(?!app_)\w+_\w+(?!.*refresh)/.test(request.url);
      if (!isWrite) return send(request);
      // The counter rises before anything is awaited, so requests that arrive meanwhile neither
      // log the user out again nor add a second ZOE.
      const isFirst = writes++ === 0;
      if (isCut) {
        if (isFirst) UserService.logout();
        return new Response('', { status: 401 });
      }
      if (isFirst && isJoined) await addZoe();
      const answer = await send(request);
      // A colleague looks at the users while the rest is sent.
      if (reads++ === 0) await cloud.me('POST', `apiUrl/v2/panels/${id}/user_codes/refresh`);
      return answer;
    };
    // At place 9, for instance, 9 % 4 is 1, which gives fieldkit, and 9 % 3 is 0, which gives
    // renameNina. ZOE joins because 9 is odd, so NINA BO with 5566 and ZOE with 7788 are expected
    // at the end.
    appProperties.type = place % 4 > 1 ? 'tradewell' : 'fieldkit';
    await openSystem(id, CUSTOMER);
    const connect = (appProperties.type === 'tradewell' ? SITE : PHONE)[place % 3];
    const isRenamed = connect === renameNina && change !== 'Replace Panel';
    await (change === 'Replace Panel' ? replace(id, isStored) : connect(id)).catch(() => {});
    await untilWorkEnds(); // nobody signs in again so fast

    if (isCut) {
      isCut = false;
      UserService.login(email!, auth_token!);
      UserService.setUser(user!);
      await UserService.setDealerInfo(dealerInfo!);
      useRouter({ current: { value: { params: {} } }, go: () => openSystem(id, CUSTOMER).then(() => true) });
      await openSystem(id, CUSTOMER);
      if (end.endsWith('closed')) {
        sendAgain.to = {};
        Object.assign(ReplacePanelService, { replacementPanelData: {}, latest: {} });
      }
      if (isJoined) await addZoe();
      await tellUnsent();
      // A replacement still on record is resumed by tryAgain; otherwise the newest alert that
      // offers Send Again is used, and the case fails if there is none.
      if (ReplacePanelService.replacingPanel(id)) await tryAgain(id);
      else await alerts.findLast(({ action }) => action?.label === 'Send Again')!.action!.run();
    }

    const now = await people(id);
    const told = alerts.map(({ text }) => text).join();
    const { NINA: hers, ...others } = codes;
    const meant = { [isRenamed ? NINA : 'NINA']: hers, ...others, ...(isJoined && { ZOE: '7788' }) };
    const lost = Object.entries(meant).filter(([name, code]) => now[name] !== code);
    // Somebody missing is accepted if an alert names them. Somebody present with a different code
    // is not, even if named, because now[name] is then defined.
    expect(lost.filter(([name]) => now[name] !== undefined || !told.includes(name))).toEqual([]);
    // This works in both directions: with stored codes and no preparation nobody may be missing,
    // and in the other cases somebody has to be.
    expect(lost.length === 0).toBe(isStored && !isPrepared);
  },
);
