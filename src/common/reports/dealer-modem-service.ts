import { DealerModemApi, type Modem } from '@/common/api/modems';
import { type Id, idText } from '@/common/api/odata';

export const DealerModemService = {
  /** The dealer's cellular modems, the latest shipped first. */
  async getModems(dealerId: Id): Promise<Modem[]> {
    const modems = await DealerModemApi.getModems({ dealer_id: idText(dealerId), type: 'List' });
    return modems.sort((a, b) => (a.ShipDate < b.ShipDate ? 1 : a.ShipDate > b.ShipDate ? -1 : 0));
  },
  /** Modems whose network will end. */
  async getModemsToReplace(dealerId: Id): Promise<Modem[]> {
    return (await DealerModemService.getModems(dealerId)).filter(({ Radio }) => Radio !== 'LTE');
  },
};
