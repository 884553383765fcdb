import type { DealerCharge } from '@/common/api/billing';
import type { Id } from '@/common/api/odata';
import { type CommunicationOptions, OnDemandTierAPI } from '@/common/api/store';
import { samePrice } from '@/common/lib/money';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { editsOf, lastRead, noteRead } from '@/common/lib/whole-record';

/** Who calls tells the user. */
async function logged<Answer>(what: string, work: Promise<Answer>): Promise<Answer> {
  try {
    return await work;
  } catch (failure) {
    log.debug(`Monitoring on demand: ${what} failed.`, failure);
    throw failure;
  }
}

const isChanged = (charge: DealerCharge): boolean => {
  const before = lastRead(charge);
  return !before || !samePrice(charge.Rate, before.Rate) || !same({ ...charge, Rate: 0 }, { ...before, Rate: 0 });
};

/** Monitoring that is paid for by the day: at which prices a dealer offers it, and what it begins with. */
export const OnDemandService = {
  async getOnDemandTierData(dealer_id: Id): Promise<DealerCharge[]> {
    const tiers = await logged('reading the prices', OnDemandTierAPI.showOnDemandPricing({ dealer_id }));
    for (const tier of tiers) noteRead(tier);
    return tiers;
  },
  /** With what the cloud proposes; not stored yet. */
  getNewDealerCharge(dealer_id: Id): Promise<DealerCharge> {
    return logged('a new price', OnDemandTierAPI.newDealerCharge({ dealer_id }));
  },
  createOnDemandTier(charge: DealerCharge): Promise<DealerCharge> {
    return logged('storing a new price', OnDemandTierAPI.createOnDemandPricingTier(charge));
  },
  /** Only those that were changed, and of them only that: two people may set prices at a time. */
  async updateOnDemandTiers(tiers: readonly DealerCharge[]): Promise<DealerCharge[]> {
    const edits = new Map(tiers.filter(isChanged).map((tier) => [tier.Id, editsOf(tier)]));
    if (!edits.size) return [];
    const now = await this.getOnDemandTierData(tiers[0].DealerId);
    const saves = now
      .flatMap((tier) => edits.get(tier.Id)?.(tier) ?? [])
      .map((tier) => OnDemandTierAPI.updateOnDemandPricingTier(tier));
    return logged('saving the prices', Promise.all(saves));
  },

  async getCommuncationOptions(dealer_id: Id): Promise<CommunicationOptions> {
    const options = await logged('reading the options', OnDemandTierAPI.showCommunicationOptions({ dealer_id }));
    noteRead(options);
    return options;
  },
  /** Two screens set them: only what was edited in this one goes onto what the cloud holds now. */
  async updateCommunicationOptions(options: CommunicationOptions): Promise<CommunicationOptions> {
    const putOn = editsOf(options);
    const now = await this.getCommuncationOptions(options.DealerId);
    return logged('saving the options', OnDemandTierAPI.updateCommunicationOptions(putOn(now)));
  },
};
