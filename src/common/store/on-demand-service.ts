import type { DealerCharge } from '@/common/api/billing';
import type { Id } from '@/common/api/odata';
import { type CommunicationOptions, OnDemandTierAPI } from '@/common/api/store';
import { samePrice } from '@/common/lib/money';
import { log } from '@/common/lib/log';
import { copy, same } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { editsOf, noteRead } from '@/common/lib/whole-record';

/** Who calls tells the user. */
async function logged<Answer>(what: string, work: Promise<Answer>): Promise<Answer> {
  try {
    return await work;
  } catch (failure) {
    log.debug(`Monitoring on demand: ${what} failed.`, failure);
    throw failure;
  }
}

const isSameCharge = (one: DealerCharge, other: DealerCharge) =>
  samePrice(one.Rate, other.Rate) && same({ ...one, Rate: 0 }, { ...other, Rate: 0 });

/** Monitoring that is paid for by the day: at which prices a dealer offers it, and what it begins with. */
class OnDemand {
  /** The options as they were last read. */
  tierData: DealerCharge[] = [];

  signedOut(): void {
    this.tierData = [];
  }

  async getOnDemandTierData(dealer_id: Id): Promise<DealerCharge[]> {
    const tiers = await logged('reading the prices', OnDemandTierAPI.showOnDemandPricing({ dealer_id }));
    this.tierData = copy(tiers);
    return tiers;
  }
  /** With what the cloud proposes; not stored yet. */
  getNewDealerCharge(dealer_id: Id): Promise<DealerCharge> {
    return logged('a new price', OnDemandTierAPI.newDealerCharge({ dealer_id }));
  }
  createOnDemandTier(charge: DealerCharge): Promise<DealerCharge> {
    return logged('storing a new price', OnDemandTierAPI.createOnDemandPricingTier(charge));
  }
  /** Only those that were changed. */
  updateOnDemandTiers(tiers: readonly DealerCharge[]): Promise<DealerCharge[]> {
    const changed = tiers.filter((tier) => {
      const before = this.tierData.find(({ Id }) => Id === tier.Id);
      return !before || !isSameCharge(tier, before);
    });
    const saves = changed.map((tier) => OnDemandTierAPI.updateOnDemandPricingTier(tier));
    return logged('saving the prices', Promise.all(saves));
  }

  async getCommuncationOptions(dealer_id: Id): Promise<CommunicationOptions> {
    const options = await logged('reading the options', OnDemandTierAPI.showCommunicationOptions({ dealer_id }));
    noteRead(options);
    return options;
  }
  /** Two screens set them: only what was edited in this one goes onto what the cloud holds now. */
  async updateCommunicationOptions(options: CommunicationOptions): Promise<CommunicationOptions> {
    const putOn = editsOf(options);
    const now = await this.getCommuncationOptions(options.DealerId);
    return logged('saving the options', OnDemandTierAPI.updateCommunicationOptions(putOn(now)));
  }
}

export const OnDemandService = service(OnDemand);
