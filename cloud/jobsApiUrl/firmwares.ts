/*
 * Returns the catalogue of panel firmware to callers who have at least one of two rights for
 * updates.
 */
import { routeGroup } from '../access/service';
import { CATALOGUE, firmwareAnswer } from '../world/systems/updates';

const service = routeGroup();

service.get('/api/v1/panelfirmwares', (call) => {
  call.var.caller.mustAny('canViewRemoteUpdate', 'canViewBulkUpdate');
  return call.json(CATALOGUE.map((firmware) => firmwareAnswer(call.req.url, firmware)));
});

export default service;
