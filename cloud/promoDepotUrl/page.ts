import { family } from '../access/service';
import { page } from '../core/page';

const service = family();

service.get('/', (call) => call.html(page('Promo Depot', 'Here dealers order what they advertise with.')));

export default service;
