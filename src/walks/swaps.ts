import { appProperties } from '@/common/config/app-properties';
import '@/common/connections/confirm.phone.vue';
import '@/common/connections/confirm.site.vue';
import '@/common/connections/progress.phone.vue';
import '@/common/connections/progress.site.vue';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { openPanel } from '@/common/programming/testing';
import '@/common/systems/connect-prepared';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { openSystem } from '@/common/systems/testing';
import { forceSendAllProgramming, sendAllProgramming } from '@/site/programming/session/sending';
import { useReplacement } from '@/site/system/replacement/replace-panel';
import { handOver, readPanel, sendBackup } from '@/site/system/replacement/handover';
import { effectScope } from 'vue';
import { systems } from '../../cloud/world/systems/systems';
import { changeAgainAndAgain } from './corrections';
import { pressAgain, whileCutOff, whileJoined, whileUsed } from './cut-offs';
import type { Office } from './office';
import type { Walk } from './walk';

/** Sensors and locks are paired with the panel itself, and their favorites go with them. */
const PAIRED = /^(zwave|favorite|remote_options|network|communication)/;

async function newestBackup(id: number) {
  const backups = await PanelProgArchiveService.getBackupsForPanel(id);
  return backups.toSorted((one, other) => other.Id - one.Id)[0];
}
/** Only if the cloud stores the codes of users, it can give them to another panel, or restore them. */
function chooseStore({ id, world, chance, note }: Walk): boolean {
  const hasCodes = chance() < 0.5;
  world.of(systems).get(id)!.services_manager.store_user_codes = hasCodes;
  note(`   the cloud ${hasCodes ? 'stores the codes' : 'does not store the codes'}`);
  return hasCodes;
}
async function backUp({ id, wait, note }: Walk): Promise<void> {
  note('   a backup is made');
  await PanelProgArchiveService.createBackup(id);
  await wait();
}

/**
 * How somebody gives a new panel what the old one had, when the system's record has its serial number already. On the
 * site, Full Programming shows that, and its buttons can be pressed once more.
 */
const CONNECTING: Record<string, (walk: Walk) => Promise<() => Promise<unknown>>> = {
  'connects it on the phone': async ({ id }) => {
    appProperties.type = 'fieldkit';
    return () => InitialConnectionService.ensureConnectionReady(id);
  },
  'presses "Send" on the site': async ({ id, customer }) => {
    const panel = await openPanel(id, customer);
    return () => sendAllProgramming(panel);
  },
  'presses "Send All" on the site': async ({ id, customer }) => {
    const panel = await openPanel(id, customer);
    return () => forceSendAllProgramming(panel);
  },
};

/** Another panel takes the place of this one. It is to have all that the old one had. */
export async function swapPanel(walk: Walk, office: Office): Promise<void> {
  const { id, customer, cloud, ledger, chance, pick, note, press } = walk;
  // Each new panel comes with the same people. Nobody could tell the second ones from the first.
  if (ledger.names(id, 'user_codes').some((name) => name.startsWith('NEW USER'))) return;
  await office.add('user_codes');
  await office.send();
  await readPanel(id); // nobody can know what was changed at the keypad of a panel that is gone
  appProperties.type = 'tradewell';
  note('the panel is replaced');
  const hasCodes = chooseStore(walk);
  await PanelProgArchiveService.deleteBackups(id);
  if (chance() < 0.5) await backUp(walk);

  const newSerialNumber = `00BE${Math.floor(chance() * 9000 + 1000)}`;
  const isDialog = chance() < 0.4;
  const how = isDialog ? 'uses "Replace Panel"' : pick(Object.keys(CONNECTING));
  const isOnSite = !how.endsWith('on the phone');
  const happens = pick([whileCutOff, whileJoined, ...(isOnSite ? [whileUsed, whileUsed] : []), undefined]);
  let canClose = () => {};
  const isClosable = isDialog ? new Promise<void>((done) => (canClose = done)) : undefined;
  async function replace(): Promise<void> {
    const dialog = { close() {}, allowClosing: () => canClose(), refuse: () => false };
    const screen = effectScope();
    const replacement = screen.run(() => useReplacement(ControlSystemsService.systemOf(id)!, dialog))!;
    const backup = chance() < 0.3 ? await newestBackup(id) : undefined;
    Object.assign(replacement, { serial: newSerialNumber, source: backup?.Id ?? 'cache' });
    if (!backup && happens !== whileUsed && chance() < 0.5) {
      await cloud.turn('jobs', { id, result: 'success', wait: 20 });
      await changeAgainAndAgain(walk, 1); // still on its way to the old panel
    }
    await replacement.push();
    screen.stop();
    if (id in ReplacePanelService.steps) await handOver(id);
  }
  if (!isDialog) {
    const control_system = { panels_attributes: [{ serial_number: newSerialNumber }] };
    await cloud.me('PUT', `apiUrl/v2/customers/${customer}/control_systems/${id}`, { control_system });
    ledger.meet(id);
  }
  await openSystem(id, customer);
  const button = isDialog ? replace : await CONNECTING[how](walk);
  let isDone = false;
  async function work(): Promise<void> {
    isDone = await press(`   somebody ${how}`, button);
  }
  if (happens === whileUsed && hasCodes) ledger.expectNobodyElse(); // everybody can be sent
  if (happens === whileUsed) await whileUsed(walk, work, isClosable);
  else await (happens ? happens(walk, work) : work());
  await pressAgain(walk);
  if (!isDone) await work(); // the button is still there
  await walk.wait();
  ledger.accept(PAIRED);
  await office.open();
}

/** A backup is sent to its panel, which then has what it had at that time. */
export async function restoreBackup(walk: Walk, office: Office): Promise<void> {
  const { id, customer, ledger, pick, note, press } = walk;
  appProperties.type = 'tradewell';
  note('a backup is to be restored');
  chooseStore(walk);
  await office.open();
  await backUp(walk);
  const then = ledger.of(id);
  await office.add('user_codes');
  if (office.panel.itemsAvailable('zone_informations')) await office.add('zone_informations');
  await office.send();
  await walk.wait();
  ledger.recall(id, then);
  await openSystem(id, customer);
  const backup = await PanelProgArchiveService.read((await newestBackup(id)).Id);
  if (!backup.CodesStored) ledger.accept(/^user_codes/); // the question says that the users stay
  const restore = () =>
    press('   the backup is restored', async () => {
      await sendBackup(backup, () => true);
      await handOver(id);
    });
  const happens = pick([whileJoined, whileUsed, whileUsed, undefined]);
  if (happens === whileUsed) ledger.expectNobodyElse();
  await (happens ? happens(walk, restore) : restore());
  await office.open();
}
