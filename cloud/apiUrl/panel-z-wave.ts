/*
 * Adds, removes and renames the Z-Wave devices of a panel. Every route goes through
 * `addressedPanel`, which checks the rights and finds the system, its panel and perhaps a device;
 * the change itself then runs as a job through `reach`. Adding a device, and removing one without
 * naming it, take `WAIT` seconds and go through `STEPS`, while a change to a named device takes 2
 * seconds. A `JobFailure` thrown inside a job becomes the outcome of that job, not of the request.
 */
import { bodyOf, type Call, routeGroup } from '../access/service';
import type { Right } from '../access/rights';
import { notFound } from '../core/errors';
import { JobFailure } from '../jobs/jobs';
import type { Item } from '../panels/memory';
import { orderWrite } from '../panels/orders';
import { panelOf } from '../panels/panels';
import { reach } from './reach';

// The panel adds or removes a Z-Wave device when somebody presses the button on it. These routes come before the
// general ones in `panels.ts`, because this file is loaded first.
const service = routeGroup();
const PATH = '/v2/panels/:panel/zwave_setups';
const WAIT = 10;
const STEPS = ['Waiting for device', 'Device found', 'Saving'];

/**
 * Needs the right to view the programming as well as the one passed in. `device` is looked up even
 * on routes without `:device` in the address, so those ignore it, and the routes that have it
 * answer 404 themselves when nothing was found.
 */
function addressedPanel(call: Call, right: Right) {
  const system = call.var.caller.must('canViewProgramming').must(right).system(call.req.param('panel'));
  const panel = panelOf(call.var.world, system.id);
  if (!panel) throw notFound();
  const device = panel.own.find('zwave_setups', call.req.param('device'));
  return { system, panel, device };
}

service.post(PATH, async (call) => {
  const { zwave_setup } = await bodyOf<{ zwave_setup?: Item }>(call);
  const { system, panel } = addressedPanel(call, 'canAddProgramming');
  // Just the name is taken from the request; the two type fields are fixed. The write is ordered
  // now, and `done` carries it out when the job gets to the panel.
  const done = orderWrite(panel, 'zwave_setups', { name: zwave_setup?.name, dvc_type: 'S', dvcsubtype: 'B' });
  return reach(call, system, WAIT, () => done('write'), false, STEPS);
});

service.delete(PATH, (call) => {
  const { system, panel } = addressedPanel(call, 'canDeleteProgramming');
  const remove = () => {
    // Chosen when the job runs, not when it is requested, so devices added or removed during the
    // wait count. The last one in the list goes.
    const last = panel.own.list('zwave_setups').at(-1);
    if (!last) throw new JobFailure({ code: '-1', message: 'No device was found' });
    panel.delete('zwave_setups', last.number);
  };
  return reach(call, system, WAIT, remove, false, STEPS);
});

service.delete(`${PATH}/:device`, (call) => {
  const { system, panel, device } = addressedPanel(call, 'canDeleteProgramming');
  if (!device) throw notFound();
  return reach(call, system, 2, () => {
    // A device that still answers has to be removed by the route without a number, so here the job
    // fails and the device stays.
    if (!device.isDead) throw new JobFailure({ code: '-1', message: 'The device still answers' });
    panel.delete('zwave_setups', device.number);
  });
});

service.patch(`${PATH}/:device`, async (call) => {
  const { system, panel, device } = addressedPanel(call, 'canEditProgramming');
  if (!device) throw notFound();
  const { zwave_setup } = await bodyOf<{ zwave_setup?: Item }>(call);
  // The stored device is copied and its name replaced, so other fields in the request have no
  // effect.
  const done = orderWrite(panel, 'zwave_setups', { ...device, name: zwave_setup?.name }, device.number);
  return reach(call, system, 2, () => done('write'));
});

export default service;
