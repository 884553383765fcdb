import { CustomerReferralTplAPI, type Referral, type ReferralTemplate } from '@/common/api/field-work';
import { send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';

const photoUrl = (dealerId: Id) => `${PROPS.imageApiUrl}/api/v1/ReferralProgramImages/Dealers/${dealerId}`;

/** Customers tell others about their dealer, who follows up. */
export const CustomerReferralsService = {
  /** Fails with 404 where the dealer has none yet. */
  getExistingTpl: (dealerId: Id) => CustomerReferralTplAPI.getExistingTpl({ dealer_id: dealerId }),
  createReferralTpl: (template: Partial<ReferralTemplate>) => CustomerReferralTplAPI.createReferralTpl(template),
  changeReferralTpl: (templateId: Id, template: Partial<ReferralTemplate>) =>
    CustomerReferralTplAPI.changeReferralTpl(template, { id: templateId }),

  async uploadTplPhoto(dealerId: Id, file: Blob): Promise<void> {
    const body = new FormData();
    body.append('file', file);
    await send({ method: 'POST', url: photoUrl(dealerId), body });
  },
  async deleteTplPhoto(dealerId: Id): Promise<void> {
    await send({ method: 'DELETE', url: photoUrl(dealerId) });
  },

  /** Open ones and closed ones. */
  getCustomerReferral: (dealerId: Id) => CustomerReferralTplAPI.getCustomerReferral({ dealer_id: dealerId }),
  changeCustomerReferral: (referralId: Id, referral: Referral) =>
    CustomerReferralTplAPI.changeCustomerReferral(referral, { id: referralId }),
  deleteCustomerReferral: (referralId: Id) => CustomerReferralTplAPI.deleteCustomerReferral({ id: referralId }),
  getCustomerReferralsCount: (dealerId: Id) =>
    CustomerReferralTplAPI.getCustomerReferralsCount({ dealer_id: dealerId }),
};
