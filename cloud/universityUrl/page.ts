/*
 * Serves one fixed HTML page at the root path, without any state.
 */
import { routeGroup } from '../access/service';
import { page } from '../core/page';

const service = routeGroup();

service.get('/', (call) => call.html(page('KVR University', 'Here dealers and their people take courses.')));

export default service;
