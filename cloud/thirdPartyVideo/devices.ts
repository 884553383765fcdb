import { HTTPException } from 'hono/http-exception';
import { notFound } from '../core/errors';
import { type Call, family } from '../access/service';
import { linkedDevices } from '../world/video/vendor-video';
import { vendorDevices } from '../world/video/video';

const service = family();

service.get('/api/v1/video_devices', (call) => {
  const { control_system, manufacturer, device_type } = call.req.query();
  const { id } = call.var.caller.must('canViewSystems').system(control_system);
  const wanted = linkedDevices(call.var.world).filter(
    (one) =>
      one.device.control_system_id === id &&
      (!manufacturer || one.manufacturer === manufacturer) &&
      (!device_type || one.device.device_type === device_type),
  );
  return call.json(wanted.map(({ device }) => device));
});

/** A doorbell is found among doorbells alone, and anything else never there. */
function deviceOf(call: Call, isDoorbell: boolean) {
  const { world, caller } = call.var;
  const found = linkedDevices(world).find(({ device }) => device.id === Number(call.req.param('id')));
  if (!found || (found.device.device_type === 'HIKVISION-DOORBELL') !== isDoorbell) throw notFound();
  caller.must('canEditSystems').system(found.device.control_system_id);
  return found.device;
}

service.delete('/api/v1/video_devices/:id', (call) => {
  call.var.world.of(vendorDevices).delete(deviceOf(call, false).id);
  return call.json([]);
});

const OFFLINE = {
  errors: [{ message: 'The doorbell is offline.', sub_topic: 'EZVIZ message: The device is offline.' }],
};

service.delete('/api/v1/hikvision_doorbells/:id', (call) => {
  const { id, control_system_id } = deviceOf(call, true);
  if (control_system_id !== Number(call.req.query('control_system_id'))) throw notFound();
  const devices = call.var.world.of(vendorDevices);
  if (devices.get(id)?.status === 'offline')
    throw new HTTPException(500, { res: Response.json(OFFLINE, { status: 500 }) });
  devices.delete(id);
  return call.body(null, 204);
});

export default service;
