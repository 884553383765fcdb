import type { Id } from '@/common/api/odata';
import { type ZoneMapping, ZoneCameraMappingsAPI } from '@/common/api/video';

/** The cameras that are recorded on alarms of a panel's zones. */
export const ZoneCameraMappingsService = {
  /** The cloud determines the size of the pages. An empty page ends the list. */
  async getMappings(panel_id: Id): Promise<ZoneMapping[]> {
    const all: ZoneMapping[] = [];
    for (let page = 1; ; page++) {
      const rows = await ZoneCameraMappingsAPI.getMappings({ panel_id, page });
      if (!rows.length) return all;
      all.push(...rows.map(({ video_channel_mapped_zone }) => video_channel_mapped_zone));
    }
  },

  /** Deletes entries with `_destroy`. Existing entries may be sent again. */
  updateMappings: (panel_id: Id, mappings: readonly ZoneMapping[]) =>
    ZoneCameraMappingsAPI.updateMappings(
      { video_channel_mapped_zones: mappings.map((video_channel_mapped_zone) => ({ video_channel_mapped_zone })) },
      { panel_id },
    ),
};
