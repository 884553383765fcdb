/*
 * Removes doorbells, tells their firmware version, and starts and follows upgrades. Each route
 * gets its doorbell from doorbellOf, which checks the right, the system and whether the doorbell
 * can be reached. The upgrade itself lives in the world, where startUpgrade begins it and
 * upgradeOf reads how far it is.
 */
import type { DoorbellFirmware } from '@/common/api/video';
import { type Call, routeGroup } from '../access/service';
import type { Right } from '../access/rights';
import { notFound } from '../core/errors';
import { NEWEST_FIRMWARE, startUpgrade, upgradeOf } from '../world/video/doorbells';
import { vendorDevices } from '../world/video/video';
import { deviceOf, refusal } from './linked-device';

const service = routeGroup();
const PATH = '/api/v1/hikvision_doorbells/:id';

/**
 * A function, so that each failed call gets a new error with a response of its own.
 */
const isOffline = () => refusal('The doorbell is offline.', 'EZVIZ message: The device is offline.', 500);

/** A doorbell that can be reached, and belongs to the given system. */
function doorbellOf(call: Call, right: Right) {
  const doorbell = deviceOf(call, true, right);
  // The system is optional in the query. If given, it must be the doorbell's own, and another one
  // gives the same 404 as an unknown device.
  const system = call.req.query('control_system_id');
  if (system && doorbell.control_system_id !== Number(system)) throw notFound();
  const { world } = call.var;
  // Having no upgrade state counts as offline too, which is why the upgrade route can read
  // upgradeOf without a check for null.
  if (world.of(vendorDevices).get(doorbell.id)?.status === 'offline' || !upgradeOf(world, doorbell.id))
    throw isOffline();
  return doorbell;
}

service.delete(PATH, (call) => {
  call.var.caller.mustAny('canDeleteVideoDevice', 'canDeleteCustomers');
  // The caller needs one of the two rights to delete and also the right to view. An offline
  // doorbell can not be deleted, as doorbellOf throws first.
  call.var.world.of(vendorDevices).delete(doorbellOf(call, 'canViewSystems').id);
  return call.body(null, 204);
});

service.get(`${PATH}/firmware/info`, (call) => {
  const { firmware_version } = doorbellOf(call, 'canViewSystems');
  const info: DoorbellFirmware = {
    UpgradeAvailable: firmware_version !== NEWEST_FIRMWARE,
    CurrentVersion: firmware_version!,
  };
  return call.json(info);
});

service.post(`${PATH}/firmware/upgrade`, (call) => {
  const { id, firmware_version } = doorbellOf(call, 'canUpdateHikDoorbellFirmware');
  if (firmware_version === NEWEST_FIRMWARE) throw refusal('The doorbell has the newest firmware.');
  // Codes 0 and 1 belong to an upgrade under way; from 2 on, a new one may start.
  if (upgradeOf(call.var.world, id)!.Status.Code < 2) throw refusal('The doorbell is being updated already.');
  startUpgrade(call.var.world, id);
  return call.json({});
});

/** Some clients write the last two words as one. */
for (const status of ['upgrade/status', ':status{upgrade%2Fstatus}'])
  service.get(`${PATH}/firmware/${status}`, (call) =>
    call.json(upgradeOf(call.var.world, doorbellOf(call, 'canViewSystems').id)),
  );

export default service;
