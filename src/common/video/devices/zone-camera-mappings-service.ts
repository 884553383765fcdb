import type { Id } from '@/common/api/odata';
import { type ZoneMapping, ZoneCameraMappingsAPI } from '@/common/api/video';

/** Which cameras show the zones of a panel. */
export const ZoneCameraMappingsService = {
  /** The size of its pages is the cloud's: the first empty one ends the list. */
  async getMappings(panel_id: Id): Promise<ZoneMapping[]> {
    const all: ZoneMapping[] = [];
    for (let page = 1; ; page++) {
      const rows = await ZoneCameraMappingsAPI.getMappings({ panel_id, page });
      if (!rows.length) return all;
      all.push(...rows.map(({ video_channel_mapped_zone }) => video_channel_mapped_zone));
    }
  },

  /** Those with `_destroy` go. What is there already may be sent again. */
  updateMappings: (panel_id: Id, mappings: readonly ZoneMapping[]) =>
    ZoneCameraMappingsAPI.updateMappings(
      { video_channel_mapped_zones: mappings.map((video_channel_mapped_zone) => ({ video_channel_mapped_zone })) },
      { panel_id },
    ),
};
