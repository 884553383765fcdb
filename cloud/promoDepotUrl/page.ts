/*
 * Serves a single fixed page about ordering advertising material.
 */
import { routeGroup } from '../access/service';
import { page } from '../core/page';

const service = routeGroup();

service.get('/', (call) => call.html(page('Promo Depot', 'Here dealers order what they advertise with.')));

export default service;
