import { FindNearestCustomerAPI, type NearestCustomersQuery } from '@/common/api/customers';
import type { Id } from '@/common/api/odata';

export const FindNearestCustomerService = {
  /** The systems near a position, the nearest first. */
  findNearestCustomer: (dealerId: Id, body: NearestCustomersQuery) =>
    FindNearestCustomerAPI.findNearestCustomer(body, { dealer_id: dealerId }),
};
