import type { ReferralTemplate } from '@/common/api/field-work';
import { hasStatus, send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { worked } from '@/common/ui/worked';
import { reactive, ref, shallowRef } from 'vue';

/** The address of the stored picture, newer than any cache. */
async function findPhoto(dealerId: Id): Promise<string | undefined> {
  const folder = `${PROPS.imageApiUrl}/Uploads/ReferralProgramImages/${dealerId}/ReferralImage`;
  const url = `${folder}/ReferralImage_768w_432h_max.png?refresh=${Date.now()}`;
  return send({ method: 'GET', url, as: 'blob' }).then(
    () => url,
    () => undefined,
  );
}

/** What customers get who tell others about the dealer, and what those others get. */
export function useReferralOffer() {
  const template = ref<Partial<ReferralTemplate>>({});
  const photo = ref<string>();
  /** Chosen, and not uploaded yet. */
  const image = shallowRef<File | null>(null);
  const status = ref<'loading' | 'ready' | 'failed'>('ready');

  return reactive({
    template,
    photo,
    image,
    status,

    async load(dealerId: Id): Promise<void> {
      status.value = 'loading';
      try {
        template.value = await CustomerReferralsService.getExistingTpl(dealerId);
      } catch (failure) {
        // Only "there is none" lets a save make one.
        if (!hasStatus(failure, 404)) {
          status.value = 'failed';
          return;
        }
      }
      status.value = 'ready';
      photo.value = template.value.PhotoLinkSrc ?? (await findPhoto(dealerId));
    },

    /** False where the user has heard that it did not work. What could not be read stays as it is. */
    async save(DealerId: number): Promise<boolean> {
      if (status.value !== 'ready') return true;
      if (image.value) {
        const uploading = CustomerReferralsService.uploadTplPhoto(image.value);
        if (!(await worked('Unable to upload photo', uploading))) return false;
        template.value.HasPhoto = true;
      }
      const sent = { ...template.value, DealerId };
      const saving = sent.CreatedAt
        ? CustomerReferralsService.changeReferralTpl(sent.Id!, sent)
        : CustomerReferralsService.createReferralTpl(sent);
      return worked('Unable to save Customer Referral', saving);
    },

    async deleteTplPhoto(): Promise<void> {
      if (!(await worked('Unable to delete Customer Referral Photo', CustomerReferralsService.deleteTplPhoto())))
        return;
      Object.assign(template.value, { HasPhoto: false, PhotoLinkSrc: null });
      photo.value = undefined;
    },
  });
}
