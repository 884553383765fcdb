/*
 * Manages a dealer's referral template, its photo and the referrals that customers have made.
 * Template calls go straight to the API object, while the photo travels in separate requests to
 * the image server. Referrals are noted as read when they arrive, and a change to one is saved
 * through saveRows, which is told how to read the dealer's list again and how to write one row.
 */
import { CustomerReferralTplAPI, type Referral, type ReferralTemplate } from '@/common/api/field-work';
import { send, ignoreNotFound } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { noteRead } from '@/common/lib/record-edits';
import { saveRows } from '@/common/api/save-rows';

/**
 * Keyed by the dealer and not by a template id, so a photo can be stored before the dealer has any
 * template.
 */
const photoUrl = (dealerId: Id) => `${PROPS.imageApiUrl}/api/v1/ReferralProgramImages/Dealers/${dealerId}`;

/** Referrals: customers recommend their dealer to others. */
export const CustomerReferralsService = {
  /** Rejects with 404 if the dealer has none yet. */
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
    // A dealer without a photo is no error here, so the deletion can be repeated.
    await ignoreNotFound(send({ method: 'DELETE', url: photoUrl(dealerId) }));
  },

  /** Includes closed referrals. */
  async getCustomerReferral(dealerId: Id): Promise<Referral[]> {
    const referrals = await CustomerReferralTplAPI.getCustomerReferral({ dealer_id: dealerId });
    // Must happen before a caller gets the rows and edits them, as lastRead gives this state back
    // for comparison.
    for (const referral of referrals) noteRead(referral);
    return referrals;
  },
  changeCustomerReferral: (referral: Referral): Promise<void> =>
    saveRows('referral', [referral], {
      key: 'Id',
      nameOf: ({ ReferredToName }) => ReferredToName,
      // Reads the dealer's whole list; the row is matched in it by Id.
      read: () => CustomerReferralTplAPI.getCustomerReferral({ dealer_id: referral.DealerId }),
      write: (next) => CustomerReferralTplAPI.changeCustomerReferral(next, { id: next.Id }),
    }),
  deleteCustomerReferral: (referralId: Id) => CustomerReferralTplAPI.deleteCustomerReferral({ id: referralId }),
  getCustomerReferralsCount: (dealerId: Id) =>
    CustomerReferralTplAPI.getCustomerReferralsCount({ dealer_id: dealerId }),
};
