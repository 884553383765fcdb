import type { ReferralTemplate } from '@/common/api/field-work';
import { hasStatus, send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { PROPS } from '@/common/config/props';
import { newestPicture } from '@/common/lib/newest-picture';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef } from 'vue';

/** The address of the stored photo, if there is one. */
async function findPhoto(dealerId: Id): Promise<string | null> {
  const folder = `${PROPS.imageApiUrl}/Uploads/ReferralProgramImages/${dealerId}/ReferralImage`;
  const url = newestPicture(`${folder}/ReferralImage_768w_432h_max.png`);
  return send({ method: 'GET', url, as: 'blob' }).then(
    () => url,
    () => null,
  );
}

/** Empty if the dealer has no offer yet. Only then may a save create one, so all other failures are passed on. */
async function readTemplate(dealerId: Id): Promise<Partial<ReferralTemplate>> {
  try {
    return await CustomerReferralsService.getExistingTpl(dealerId);
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return {};
  }
}

/**
 * The referral offer: what customers get for recommending the dealer, and what the new customers get. Reads nothing for
 * a "new" dealer.
 */
export function useReferralOffer(dealerId: Id) {
  const isNew = dealerId === 'new';
  /** The chosen photo, until it is uploaded. */
  const image = shallowRef<File | null>(null);

  async function read(): Promise<Partial<ReferralTemplate>> {
    const template = await readTemplate(dealerId);
    const { HasPhoto, PhotoLinkSrc: url } = template;
    if (HasPhoto !== false) template.PhotoLinkSrc = url ? newestPicture(url) : await findPhoto(dealerId);
    noteRead(template);
    return reactive(template);
  }
  const blank = reactive<Partial<ReferralTemplate>>({});
  noteRead(blank);
  const template = useReading('offers', read, { isLater: isNew, first: isNew ? blank : undefined });

  /** Neither the stored nor the edited offer contains any text. */
  const isUnwritten = computed(() => {
    const { value: now = {} } = template;
    return !image.value && [now, lastRead(now)].every((one) => !one?.CustomerMessage && !one?.ReferredToMessage);
  });

  const write = (edited: Partial<ReferralTemplate>, DealerId: number) =>
    saveEdits<Partial<ReferralTemplate>, Partial<ReferralTemplate>>(`referral offer of ${DealerId}`, edited, {
      // An offer may exist by now: from a colleague, or from an earlier try whose answer was lost.
      read: () => readTemplate(DealerId),
      finish: (next) => ({ ...next, DealerId }),
      write: async (next) => {
        await (next.CreatedAt
          ? CustomerReferralsService.changeReferralTpl(next.Id!, next)
          : CustomerReferralsService.createReferralTpl(next));
      },
    });

  return reactive({
    template,
    image,
    isUnwritten,

    /** Changes nothing if the offer could not be read. */
    async save(DealerId: number): Promise<void> {
      const edited = template.value;
      if (!edited || isUnwritten.value) return;
      if (image.value) {
        await named('Unable to upload photo', CustomerReferralsService.uploadTplPhoto(DealerId, image.value));
        edited.HasPhoto = true;
      }
      await named('Unable to save Customer Referral', write(edited, DealerId));
    },

    async deleteTplPhoto(): Promise<void> {
      await named('Unable to delete Customer Referral Photo', CustomerReferralsService.deleteTplPhoto(dealerId));
      Object.assign(template.value!, { HasPhoto: false, PhotoLinkSrc: null });
    },
  });
}
