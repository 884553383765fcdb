import type { Id } from '@/common/api/odata';
import {
  type Integration,
  type IntegrationPart,
  type IntegrationPreference,
  IntegrationV1API,
  SedonaIntegrationV1API,
} from '@/common/api/vendors';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';

/**
 * A dealer's links to outside business software. So far there is only Sedona. Its lists are read with the login stored
 * for the link.
 */
export const IntegrationService = {
  getAllDealerIntegrations: (dealerId: Id) => IntegrationV1API.getAllDealerIntegrations({ dealerId }),

  /** Undefined if the dealer has none. The credentials are a placeholder, which can be sent back unchanged. */
  async getDealerIntegrationPreferences(dealerId: Id, serviceType: string): Promise<IntegrationPreference | undefined> {
    return (await IntegrationV1API.getIntegration({ dealerId, serviceType })).IntegrationPreference;
  },
  async updateIntegrationPreferences(integrationId: Id, preferences: IntegrationPreference): Promise<void> {
    await IntegrationV1API.updatePreferences(preferences, { integrationId });
  },

  async createIntegration(dealerId: Id, ServiceType: string, Active: boolean): Promise<void> {
    await IntegrationV1API.createIntegration({ ServiceType, DealerId: Number(dealerId), Active });
  },
  async updateIntegration(dealerId: Id, Id: number, ServiceType: string, Active: boolean): Promise<void> {
    await IntegrationV1API.updateIntegration(
      { Id, ServiceType, DealerId: Number(dealerId), Active },
      { integrationId: Id },
    );
  },
  /** Needs the links of the current dealer, to know whether one exists. */
  async createOrUpdateDealerIntegration(dealerId: Id, type: string, active: boolean): Promise<void> {
    const links = sameId(UserService.dealer_id, dealerId) ? UserService.dealerInfo?.integrations : undefined;
    if (!links) throw new Error('The integrations of the dealer are not loaded');
    const find = (all: readonly Integration[]) =>
      all.find(({ ServiceType }) => ServiceType.toLowerCase() === type.toLowerCase());
    // An earlier try without an answer may have created it.
    const link = find(links) ?? find(await this.getAllDealerIntegrations(dealerId));
    if (link) await this.updateIntegration(dealerId, link.Id, type, active);
    else await this.createIntegration(dealerId, type, active);
  },

  /** Rejects if Sedona does not answer at this address with these credentials. They need not be saved. */
  getSedonaVersion: (url: string | null, sedonaAuthToken: string | null) =>
    SedonaIntegrationV1API.getVersion({ url, sedonaAuthToken }),
  getSedonaCustomerTypes: (integrationId: Id) => SedonaIntegrationV1API.getCustomerTypes({ integrationId }),
  getSedonaTermCodes: (integrationId: Id) => SedonaIntegrationV1API.getTerms({ integrationId }),
  getSedonaBranches: (integrationId: Id) => SedonaIntegrationV1API.getBranches({ integrationId }),
  getSedonaSystemTypes: (integrationId: Id) => SedonaIntegrationV1API.getSystemTypes({ integrationId }),
  getSedonaParts: (integrationId: Id) => SedonaIntegrationV1API.getParts({ integrationId }),

  getIntegrationParts: (id: Id, searchType = 'IntegrationId') => IntegrationV1API.getParts({ id, searchType }),
  async updateIntegrationParts(integrationId: Id, parts: IntegrationPart[]): Promise<void> {
    await IntegrationV1API.updateParts(parts, { integrationId });
  },
  buildIntegrationPart: (
    IntegrationId: number,
    PartNumber: string,
    IntegrationPartNumber: string,
  ): IntegrationPart => ({ IntegrationId, PartNumber, IntegrationPartNumber, Description: '', Active: true }),
};
