import { HTTPException } from 'hono/http-exception';
import type { Right } from '../access/rights';
import type { Call } from '../access/service';
import { notFound } from '../core/errors';
import { linkedDevices } from '../world/video/vendor-video';

/** The errors of this service have their own format. */
export function refusal(message: string, sub_topic?: string, status: 422 | 500 = 422): HTTPException {
  const errors = [{ message, sub_topic }];
  return new HTTPException(status, { res: Response.json({ errors }, { status }) });
}

/** Finds a device by its id. Doorbells and other devices are found separately. */
export function deviceOf(call: Call, isDoorbell: boolean, right: Right = 'canEditSystems') {
  const { world, caller } = call.var;
  const found = linkedDevices(world).find(({ device }) => device.id === Number(call.req.param('id')));
  if (!found || (found.device.device_type === 'HIKVISION-DOORBELL') !== isDoorbell) throw notFound();
  caller.must(right).system(found.device.control_system_id);
  return found.device;
}
