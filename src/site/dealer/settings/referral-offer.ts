import type { ReferralTemplate } from '@/common/api/field-work';
import { hasStatus, send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { named } from '@/common/ui/failures';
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

/** Empty where the dealer has none yet. Only that lets a save make one. */
async function readTemplate(dealerId: Id): Promise<Partial<ReferralTemplate>> {
  try {
    return await CustomerReferralsService.getExistingTpl(dealerId);
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return {};
  }
}

/** What customers get who tell others about the dealer, and what those others get. */
export function useReferralOffer() {
  const template = ref<Partial<ReferralTemplate>>({});
  const photo = ref<string>();
  /** Chosen, and not uploaded yet. */
  const image = shallowRef<File | null>(null);
  const status = ref<'loading' | 'ready' | 'failed'>('ready');
  noteRead(template.value);

  async function write(DealerId: number): Promise<void> {
    const putOn = editsOf(template.value);
    // By now there may be one: a colleague's, or that of a try whose answer was lost.
    const sent = { ...putOn(await readTemplate(DealerId)), DealerId };
    await (sent.CreatedAt
      ? CustomerReferralsService.changeReferralTpl(sent.Id!, sent)
      : CustomerReferralsService.createReferralTpl(sent));
  }

  return reactive({
    template,
    photo,
    image,
    status,

    async load(dealerId: Id): Promise<void> {
      status.value = 'loading';
      try {
        template.value = await readTemplate(dealerId);
        noteRead(template.value);
      } catch {
        status.value = 'failed';
        return;
      }
      status.value = 'ready';
      photo.value = template.value.PhotoLinkSrc ?? (await findPhoto(dealerId));
    },

    /** What could not be read stays as it is. */
    async save(DealerId: number): Promise<void> {
      if (status.value !== 'ready') return;
      if (image.value) {
        await named('Unable to upload photo', CustomerReferralsService.uploadTplPhoto(DealerId, image.value));
        template.value.HasPhoto = true;
      }
      await named('Unable to save Customer Referral', write(DealerId));
    },

    async deleteTplPhoto(dealerId: Id): Promise<void> {
      if (
        !(await worked('Unable to delete Customer Referral Photo', CustomerReferralsService.deleteTplPhoto(dealerId)))
      )
        return;
      Object.assign(template.value, { HasPhoto: false, PhotoLinkSrc: null });
      photo.value = undefined;
    },
  });
}
