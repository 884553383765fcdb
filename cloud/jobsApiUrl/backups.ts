/*
 * Serves the backups that the cloud keeps of a panel's programming, and the schedule for them.
 * Creating a backup and restoring user codes need the panel, so they run as jobs, and the request
 * is answered before the work is done. The archive remembers the last ordered backup job of each
 * panel, from which the schedule tells whether a backup is in progress. The other changes take
 * effect at once.
 */
import { notFound, refuse } from '../core/errors';
import { jobs } from '../jobs/jobs';
import type { Right } from '../access/rights';
import { type Call, routeGroup } from '../access/service';
import { panelOf } from '../panels/panels';
import { archive, keepsBackups, noteBackup, type StoredBackup } from '../world/panels/backups';

const service = routeGroup();
const PANEL = '/api/v1/PanelProgArchive/Panels/:panel';
const SECONDS = 4;

/**
 * The right to edit doesn't stand in for the right to view: callers need both.
 */
const systemOf = (call: Call, right: Right = 'canViewProgramming') =>
  call.var.caller.must('canViewProgramming').must(right).system(call.req.param('panel'));

/** The backup in the address, if the caller may change it or send it back to its panel. */
function backupOf(call: Call): StoredBackup {
  const { id } = systemOf(call, 'canEditProgramming');
  const backup = call.var.world.of(archive).backups.get(call.req.param('backup'));
  // A backup of another panel is answered just like one that doesn't exist.
  if (backup?.PanelId !== id) throw notFound();
  return backup;
}

service.get(`${PANEL}/Qualifies`, (call) =>
  call.json({ Qualifies: keepsBackups(call.var.world, call.var.caller.system(call.req.param('panel'))) }),
);

/** Orders a backup. It exists when the panel has been read. */
service.post(`${PANEL}/Backups/Create`, (call) => {
  const { world } = call.var;
  const system = systemOf(call, 'canEditProgramming');
  if (!keepsBackups(world, system)) throw refuse(422, 'No backups are kept of this panel.');
  const { job } = world.of(jobs).start(
    system.id,
    SECONDS,
    () => {
      // Read once, when the job ends. The backup's `content` function gives this result from then
      // on and doesn't ask the panel again.
      const content = panelOf(world, system.id)!.backup();
      const [{ software_version: FirmwareVersion, software_date: FirmwareDate }] = system.panels;
      world.of(archive).backups.add({
        PanelId: system.id,
        CreatedUtc: new Date(world.clock.now()).toISOString(),
        FirmwareVersion,
        FirmwareDate,
        Protected: false,
        Type: 'Manual',
        content: () => content,
      });
      noteBackup(world, system.id);
    },
    'programming backup',
  );
  // A newer order replaces the older one, so only the latest job counts as in progress.
  world.of(archive).orders.set(system.id, job.uuid);
  return call.json({});
});

service.post(`${PANEL}/Backups/:backup/SetProtection`, (call) => {
  const backup = backupOf(call);
  const { backups, schedules } = call.var.world.of(archive);
  const isWanted = call.req.query('protect') === 'true';
  // Without a schedule the limit is 0, so no backup can be protected.
  const most = schedules.get(backup.PanelId)?.MaxBackups ?? 0;
  // This backup itself isn't counted, so protecting it twice does no harm at the limit. With a
  // limit of 2, two other protected backups lead to a refusal, but one other leaves room.
  const others = backups.filter((one) => one.PanelId === backup.PanelId && one.Protected && one !== backup);
  if (isWanted && others.length >= most) throw refuse(422, `No more than ${most} backups can be protected.`);
  backup.Protected = isWanted;
  return call.json({});
});

/** Restores the user codes of a backup. Clients never get these, so the cloud itself sends them to the panel. */
service.post(`${PANEL}/Backups/:backup/FinalizeRestoral`, (call) => {
  // The job keeps hold of `content`, so the restoral still works if the backup is deleted before
  // the job ends.
  const { PanelId, content } = backupOf(call);
  const { world } = call.var;
  world
    .of(jobs)
    .start(PanelId, SECONDS, () => panelOf(world, PanelId)!.restoreCodes(content().codes), 'user codes restore');
  return call.json({});
});

service.delete(`${PANEL}/Backups`, (call) => {
  const { id } = systemOf(call, 'canEditProgramming');
  const { backups } = call.var.world.of(archive);
  // Protection makes no difference here: protected backups are deleted too.
  for (const { Id } of backups.filter(({ PanelId }) => PanelId === id)) backups.delete(Id);
  return call.json({});
});

service.get(`${PANEL}/Schedule`, (call) => {
  const { id } = systemOf(call);
  const { world } = call.var;
  const { schedules, orders } = world.of(archive);
  const schedule = schedules.get(id);
  if (!schedule) throw notFound();
  // `get` gives the stored job and not a copy, so its status is current. A panel without an order
  // has no status and isn't in progress.
  const { status } = world.of(jobs).get(orders.get(id) ?? '') ?? {};
  return call.json({ ...schedule, InProgress: status === 'new' || status === 'running' });
});
service.delete(`${PANEL}/Schedule`, (call) => {
  const { id } = systemOf(call, 'canEditProgramming');
  call.var.world.of(archive).schedules.delete(id);
  return call.json({});
});

export default service;
