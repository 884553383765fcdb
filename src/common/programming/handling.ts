import type { ConceptKey } from '@/common/config/panel-concepts';
import { hasZWaveZones } from '@/common/config/panel-models';
import { between } from '@/common/lib/numbers';
import { armsByAreas } from './arming';
import { isFixedFormat, isHostZone, isOnHostBus } from './capabilities';
import { isStars } from './compare';
import type { Panel } from './panel';
import { isLinked } from './sending/sequence';
import type { Item } from './types';

/**
 * What can be done from here with an item of a panel's programming. All that deletes, sends or restores programming asks
 * for this.
 */
export interface Handling {
  readonly isDeletable: boolean;
  readonly isEditable: boolean;
  /**
   * Who can add it to a panel that lacks it: we, by sending it, or the cloud, which has stored its code. "nobody" means
   * that it can only be added at the panel.
   */
  readonly addedBy: 'us' | 'the cloud' | 'nobody';
  /** It belongs to the panel for which the communicator reports. From there it comes and goes by itself. */
  readonly isOfHost?: boolean;
}

interface Circumstances {
  /** The system options of the panel that has the item. By default those that are edited here. */
  readonly options?: Item;
  /** Whether the cloud has stored the codes of the users. */
  readonly hasCodes?: boolean;
}

const USUAL: Handling = { isDeletable: true, isEditable: true, addedBy: 'us' };
/** Made by the panel itself, or by somebody at the panel. */
const FIXED: Handling = { isDeletable: false, isEditable: false, addedBy: 'nobody' };
const OF_HOST: Handling = { ...FIXED, isOfHost: true };
const ADDED_AT_PANEL: Handling = { ...USUAL, addedBy: 'nobody' };
/** Managed elsewhere. We can add it again, but not its link. */
const LINKED: Handling = { isDeletable: false, isEditable: false, addedBy: 'us' };

/**
 * The zones that can be added to a communicator on another maker's bus. Some have one more, which only the panel can
 * add.
 */
export const ADDABLE_BUS_ZONES: readonly number[] = [201, 202, 203];
/** Z-Wave sensors become these zones when they are paired. */
const Z_WAVE_ZONES = [5, 20] as const;

/** To be said before an item is deleted that we can't add. */
export const NOT_ADDED_AGAIN = 'It can only be added again at the panel.';

type Rule = (panel: Panel, item: Item, circumstances: Circumstances) => Handling;
const onlyRead: Rule = () => FIXED;
const RULES: Partial<Record<ConceptKey, Rule>> = {
  capabilities: onlyRead,
  feature_keys: onlyRead,
  zwave_setups: onlyRead,
  /** They consist of settings of Z-Wave devices. */
  favorites: onlyRead,

  zone_informations({ panel_model }, { number }, { options }) {
    const panel = { panel_model, system_options: options };
    if (isHostZone(panel, { number })) return OF_HOST;
    const isAddable = isOnHostBus(panel)
      ? ADDABLE_BUS_ZONES.includes(Number(number))
      : !hasZWaveZones(panel_model) || !between(Number(number), ...Z_WAVE_ZONES);
    return isAddable ? USUAL : ADDED_AT_PANEL;
  },
  /** In other arming modes, large panels need their areas. */
  area_informations(panel, { number }, { options }) {
    const isNeeded =
      panel.isZQ580Family(panel.panel_model) &&
      !armsByAreas({ panel_id: panel.panel_id, system_options: options }) &&
      panel.placeholderToNumberRange('area_informations').includes(Number(number));
    return { ...USUAL, isDeletable: !isNeeded };
  },
  card_formats: (panel, format) => (isFixedFormat(panel, format) ? FIXED : USUAL),
  profiles: (_, profile) => (isLinked(profile) ? LINKED : USUAL),
  /** Answers never contain codes, so we have only those that were typed here. */
  user_codes: (_, { code }, { hasCodes }) =>
    isStars(code) ? { ...USUAL, addedBy: hasCodes ? 'the cloud' : 'nobody' } : USUAL,
};

export const handlingOf = (
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  { options = panel.system_options, hasCodes }: Circumstances = {},
): Handling => RULES[concept]?.(panel, item, { options, hasCodes }) ?? USUAL;

/** Whether nothing of the concept can be sent from here. */
export const isReadOnly = (concept: ConceptKey): boolean => RULES[concept] === onlyRead;

const ONLY_CHANGES: readonly ConceptKey[] = [
  'user_codes',
  'holiday_dates',
  'profiles',
  'time_schedules',
  'output_schedules',
  'favorite_schedules',
  'schedules',
];
/** Whether "Send All Programming" sends it to a connected panel even if it is unchanged. */
export const isSentUnchanged = (concept: ConceptKey): boolean => !ONLY_CHANGES.includes(concept);
