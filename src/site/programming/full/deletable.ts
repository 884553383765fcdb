import type { ConceptKey } from '@/common/config/panel-concepts';
import { armsByAreas } from '@/common/programming/arming';
import { isFrom, isHostZone } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

const WIRELESS_FORMAT = 8;

/** Saved items that the panel needs, or that are another's. */
const KEPT: Partial<Record<ConceptKey, (panel: Panel, item: Item) => boolean>> = {
  zone_informations: isHostZone,
  area_informations: (panel, { number }) =>
    panel.isZQ580Family(panel.panel_model) &&
    !armsByAreas(panel) &&
    panel.placeholderToNumberRange('area_informations').includes(Number(number)),
  card_formats: ({ panel_version }, { number }) => Number(number) === WIRELESS_FORMAT && !isFrom(192, panel_version),
};

export const isDeletable = (panel: Panel, concept: ConceptKey, item: Item): boolean => !KEPT[concept]?.(panel, item);
