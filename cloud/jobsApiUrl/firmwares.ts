import { family } from '../access/service';
import { CATALOGUE, toldTo } from '../world/systems/updates';

const service = family();

service.get('/api/v1/panelfirmwares', (call) => {
  call.var.caller.mustAny('canViewRemoteUpdate', 'canViewBulkUpdate');
  return call.json(CATALOGUE.map((firmware) => toldTo(call.req.url, firmware)));
});

export default service;
