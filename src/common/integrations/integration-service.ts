import type { Id } from '@/common/api/odata';
import { IntegrationV1API } from '@/common/api/vendors';

/** A dealer's links to outside business software. */
export const IntegrationService = {
  getAllDealerIntegrations: (dealerId: Id) => IntegrationV1API.getAllDealerIntegrations({ dealerId }),
};
