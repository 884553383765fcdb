/*
 * Looks up a customer's linked profiles by handing their id to the customers API.
 */
import type { Id } from '@/common/api/odata';
import { CustomerLinkedProfilesV2API } from '@/common/api/customers';

export const CustomerLinkedProfilesService = {
  getLinkedProfiles: (customerId: Id) => CustomerLinkedProfilesV2API.getLinkedProfiles({ customer_id: customerId }),
};
