import { TechTrackingAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';

/** Where the dealer's technicians are and were. */
export const TechTrackingService = {
  /** The newest position of each of them. */
  async getLiveTechLocations(dealerId: Id) {
    const technicians = await TechTrackingAPI.getLiveTechLocations({ dealer_id: dealerId });
    return technicians.map(({ TechLocation, UserImageUrl }) => ({ ...TechLocation, UserImageUrl }));
  },

  /** Today's way: all of it with 0, or what was added since a moment like 20261219T160540Z. */
  getSingleTechLocations: (userId: Id, from: 0 | string, dealerId: Id) =>
    TechTrackingAPI.getSingleTechLocations({ user_id: userId, dealer_id: dealerId, Date: from }),

  /** The way of a day like 12-5-2026. */
  getSingleTechHistoryLocations: (userId: Id, date: string, dealerId: Id) =>
    TechTrackingAPI.getSingleTechHistoryLocations({ user_id: userId, date, dealer_id: dealerId }),
};
