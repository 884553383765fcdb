import type { Id } from '@/common/api/odata';
import { CustomerLinkedProfilesV2API } from '@/common/api/people';

export const CustomerLinkedProfilesService = {
  getLinkedProfiles: (customerId: Id) => CustomerLinkedProfilesV2API.getLinkedProfiles({ customer_id: customerId }),
};
