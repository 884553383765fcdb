import type { ReferralTemplate } from '@/common/api/field-work';
import { hasStatus, send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { PROPS } from '@/common/config/props';
import { lastRead, noteRead } from '@/common/lib/whole-record';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef } from 'vue';

/** The address of the stored picture, newer than any cache. */
async function findPhoto(dealerId: Id): Promise<string | null> {
  const folder = `${PROPS.imageApiUrl}/Uploads/ReferralProgramImages/${dealerId}/ReferralImage`;
  const url = `${folder}/ReferralImage_768w_432h_max.png?refresh=${Date.now()}`;
  return send({ method: 'GET', url, as: 'blob' }).then(
    () => url,
    () => null,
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

/** What customers get who tell others about the dealer, and what those others get. "new" has none to be read. */
export function useReferralOffer(dealerId: Id) {
  const isNew = dealerId === 'new';
  /** Chosen, and not uploaded yet. */
  const image = shallowRef<File | null>(null);

  async function read(): Promise<Partial<ReferralTemplate>> {
    const template = await readTemplate(dealerId);
    if (template.HasPhoto !== false) template.PhotoLinkSrc ??= await findPhoto(dealerId);
    noteRead(template);
    return reactive(template);
  }
  const blank = reactive<Partial<ReferralTemplate>>({});
  noteRead(blank);
  const template = useReading('offers', read, { isLater: isNew, first: isNew ? blank : undefined });

  /** Neither before nor now has anybody written one. */
  const isUnwritten = computed(() => {
    const { value: now = {} } = template;
    return !image.value && [now, lastRead(now)].every((one) => !one?.CustomerMessage && !one?.ReferredToMessage);
  });

  const write = (edited: Partial<ReferralTemplate>, DealerId: number) =>
    saveEdits<Partial<ReferralTemplate>, Partial<ReferralTemplate>>(edited, {
      // By now there may be one: a colleague's, or that of a try whose answer was lost.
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

    /** What could not be read stays as it is. */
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
