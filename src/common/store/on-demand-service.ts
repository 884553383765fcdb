/*
 * Reads, creates and saves a dealer's prices for monitoring on demand, and the communication
 * options that belong to it. What comes from the cloud is noted as read before it is handed out,
 * and the saving methods start from the edited record and a function that reads the current one.
 * Each call goes through one wrapper that logs a failure and passes it on.
 */
import type { DealerCharge } from '@/common/api/billing';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { type CommunicationOptions, OnDemandTierAPI } from '@/common/api/store';
import { log } from '@/common/lib/log';
import { noteRead } from '@/common/lib/record-edits';
import { saveRows } from '@/common/api/save-rows';
import { settlePrices } from './settle-prices';

/** Logs a failure. The caller has to tell the user. */
async function logged<Answer>(what: string, work: Promise<Answer>): Promise<Answer> {
  try {
    // The await is needed: if the promise were returned as it is, its rejection would pass by the
    // catch below and not be logged.
    return await work;
  } catch (failure) {
    log.debug(`Monitoring on demand: ${what} failed.`, failure);
    throw failure;
  }
}

/** Monitoring on demand: the dealer's prices and defaults for it. */
export const OnDemandService = {
  async getOnDemandTierData(dealer_id: Id): Promise<DealerCharge[]> {
    const tiers = await logged('reading the prices', OnDemandTierAPI.showOnDemandPricing({ dealer_id }));
    for (const tier of tiers) noteRead(tier);
    return tiers;
  },
  /** A new price with the cloud's default values. It is not saved yet. */
  getNewDealerCharge(dealer_id: Id): Promise<DealerCharge> {
    return logged('a new price', OnDemandTierAPI.newDealerCharge({ dealer_id }));
  },
  async createOnDemandTier(charge: DealerCharge): Promise<DealerCharge> {
    const tier = await logged('storing a new price', OnDemandTierAPI.createOnDemandPricingTier(charge));
    // The stored answer is noted, not the charge that was passed in, so later edits belong on the
    // returned object.
    noteRead(tier);
    return tier;
  },
  updateOnDemandTiers(tiers: readonly DealerCharge[]): Promise<void> {
    // Has to run before saveRows looks at the tiers, and changes the caller's objects. A Rate read
    // as 5 that a field has turned into '5' becomes 5 again and is no edit.
    for (const tier of tiers) settlePrices(tier, 'Rate');
    const saving = saveRows('on-demand price', tiers, {
      key: 'Id',
      nameOf: ({ Tier }) => `Option ${Tier}`,
      // One dealer's prices are read, that of the first tier, so a list must not mix dealers.
      read: () => OnDemandTierAPI.showOnDemandPricing({ dealer_id: tiers[0].DealerId }),
      write: (tier) => OnDemandTierAPI.updateOnDemandPricingTier(tier),
    });
    return logged('saving the prices', saving);
  },

  async getCommuncationOptions(dealer_id: Id): Promise<CommunicationOptions> {
    const options = await logged('reading the options', OnDemandTierAPI.showCommunicationOptions({ dealer_id }));
    noteRead(options);
    return options;
  },
  /** merged, as two screens edit this record */
  updateCommunicationOptions(options: CommunicationOptions): Promise<CommunicationOptions> {
    const saving = saveEdits<CommunicationOptions, CommunicationOptions>(
      `communication options ${options.DealerId}`,
      options,
      {
        read: () => OnDemandTierAPI.showCommunicationOptions({ dealer_id: options.DealerId }),
        async write(next) {
          await OnDemandTierAPI.updateCommunicationOptions(next);
        },
      },
    );
    return logged('saving the options', saving);
  },
};
