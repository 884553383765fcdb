import type { ConceptKey } from '@/common/config/panel-concepts';
import { armsByAreas } from '@/common/programming/arming';
import { isFixedFormat, isHostZone } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

/** Saved items that can't be deleted, because the panel needs them or because they are managed elsewhere. */
const UNDELETABLE: Partial<Record<ConceptKey, (panel: Panel, item: Item) => boolean>> = {
  zone_informations: isHostZone,
  area_informations: (panel, { number }) =>
    panel.isZQ580Family(panel.panel_model) &&
    !armsByAreas(panel) &&
    panel.placeholderToNumberRange('area_informations').includes(Number(number)),
  card_formats: isFixedFormat,
};

export const isDeletable = (panel: Panel, concept: ConceptKey, item: Item): boolean =>
  !UNDELETABLE[concept]?.(panel, item);
