import { TechTrackingAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';

/** The positions of the dealer's technicians. */
export const TechTrackingService = {
  /** The latest position of each technician. */
  async getLiveTechLocations(dealerId: Id) {
    const technicians = await TechTrackingAPI.getLiveTechLocations({ dealer_id: dealerId });
    return technicians.map(({ TechLocation, UserImageUrl }) => ({ ...TechLocation, UserImageUrl }));
  },

  /** The positions of today. `from` is 0 for all, or a time like 20261219T160540Z for those since then. */
  getSingleTechLocations: (userId: Id, from: 0 | string, dealerId: Id) =>
    TechTrackingAPI.getSingleTechLocations({ user_id: userId, dealer_id: dealerId, Date: from }),

  /** The positions of a day like 12-5-2026. */
  getSingleTechHistoryLocations: (userId: Id, date: string, dealerId: Id) =>
    TechTrackingAPI.getSingleTechHistoryLocations({ user_id: userId, date, dealer_id: dealerId }),
};
