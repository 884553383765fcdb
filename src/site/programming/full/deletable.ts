import type { ConceptKey } from '@/common/config/panel-concepts';
import { isFrom } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { maxAreasForArmingMode, zoneIsDSCZone, zoneIsECPZone } from '../fields/zone-rules';

const WIRELESS_FORMAT = 8;

/** Saved items that the panel needs, or that are another's. */
const KEPT: Partial<Record<ConceptKey, (panel: Panel, item: Item) => boolean>> = {
  zone_informations: (panel, { number }) => zoneIsECPZone(panel, number) || zoneIsDSCZone(panel, number),
  area_informations: (panel, { number }) =>
    panel.isZQ580Family(panel.panel_model) &&
    panel.system_options?.arm_mode !== 'N' &&
    Number(number) <= maxAreasForArmingMode(panel),
  card_formats: ({ panel_version }, { number }) => Number(number) === WIRELESS_FORMAT && !isFrom(192, panel_version),
};

export const isDeletable = (panel: Panel, concept: ConceptKey, item: Item): boolean => !KEPT[concept]?.(panel, item);
