import type { ConceptKey } from '@/common/config/panel-concepts';
import { lacksDefaultAreas } from '@/common/config/panel-models';
import { firstFew } from '@/common/lib/first-few';
import { refusal } from '@/common/ui/failures';
import { PanelDefRuleService } from './apply-rules';
import { findItem } from './compare';
import { pristineOf } from './concepts';
import { panelEntryOf } from './panel-services';
import type { Panel } from './panel';
import type { ConceptValue, Item } from './types';

// How a panel is armed: by areas, or in another arming mode, which has fixed areas of its own.

const BY_AREA = 'N';
const modeOf = (options: unknown) => (options as Item | undefined)?.arm_mode as string | undefined;

/** If the panel's system options were not read, the panel's record tells. */
export function armsByAreas({ panel_id, system_options }: Pick<Panel, 'panel_id' | 'system_options'>): boolean {
  const mode = modeOf(system_options);
  return mode ? mode === BY_AREA : panelEntryOf(panel_id)?.arming_system === 'AREA';
}

const area = (number: string, name: string, bad_zn: string): Item => ({ number, name, bad_zn });
const ALL_AND_PERIMETER = [area('01', 'PERIMETER', 'R'), area('02', 'INTERIOR', 'B')];
const BROUGHT: Readonly<Record<string, readonly Item[]>> = {
  A: ALL_AND_PERIMETER,
  H: [...ALL_AND_PERIMETER, area('03', 'BEDROOMS', 'B')],
};
/** The areas that belong to the chosen arming mode. Empty if the panel keeps its own. */
export const areasOfMode = (panel: Panel): readonly Item[] =>
  lacksDefaultAreas(panel.panel_model) ? [] : (BROUGHT[modeOf(panel.system_options) ?? ''] ?? []);

/** The areas that zones and users can be in. If none were created for the panel, these are the ones it starts with. */
export function areasOf(panel: Panel): readonly Item[] {
  const { area_informations: own, system_options, panel_model } = panel;
  if (own?.length) return own;
  const mode = modeOf(system_options);
  const isUnknown = mode === undefined && !panel_model?.includes('ZQ');
  return BROUGHT[isUnknown ? 'A' : String(mode)] ?? [area('01', 'AREA 1', 'B')];
}

/** The areas as choices for a field. The number is added to a name that is missing or not unique. */
export function areaChoices(panel: Panel): { label: string; value: string }[] {
  const areas = areasOf(panel).map(({ number, name }) => ({
    name: String((name ?? '') as string).trim(),
    value: panel.padNumber('area_informations', number!),
  }));
  const isClear = (name: string) => name && areas.filter((one) => one.name === name).length === 1;
  return areas.map(({ name, value }) => ({
    label: isClear(name) ? name : `${name || 'Area'} (${Number(value)})`,
    value,
  }));
}

// Changing the arming mode

const isOtherMode = (panel: Panel, options: unknown) => modeOf(options) !== modeOf(pristineOf(panel, 'system_options'));

/** If the arming mode was changed, the areas that belong to it are sent with it. */
export function withItsAreas(panel: Panel, concepts: ConceptKey[]): ConceptKey[] {
  const isAlone = concepts.includes('system_options') && !concepts.includes('area_informations');
  const goAlong = isAlone && isOtherMode(panel, panel.system_options) && areasOfMode(panel).length > 0;
  return goAlong && panel.changesOf('area_informations') ? [...concepts, 'area_informations'] : concepts;
}

/** The zones whose area does not exist in the chosen arming mode. They would never be armed. */
function zonesLeftOut(panel: Panel, zones: readonly Item[]): Item[] {
  const all = panel.placeholderToNumberRange('area_informations');
  const areas = all.slice(0, areasOfMode(panel).length || all.length);
  const { hideRules = [] } = panel.session.panelDefRules?.targetGroups.zone_informations?.area_list ?? {};
  return zones.filter(({ number, area_list }) => {
    if (!areas.length || !Number(area_list) || areas.includes(Number(area_list))) return false;
    PanelDefRuleService.processRules(hideRules, panel, number);
    // Fire and the like belong to no area.
    return !panel.getFieldSessionProperty('zone_informations', 'area_list', 'hiddenByRule', number);
  });
}

/** Throws if the arming mode was changed, and the new one lacks the area of some zones. */
export function checkArmingMode(panel: Panel, options: Item | undefined, zones: readonly Item[]): void {
  const leftOut = options && isOtherMode(panel, options) ? zonesLeftOut(panel, zones) : [];
  if (!leftOut.length) return;
  const mode = panel.getFieldValues('system_options', 'arm_mode').find(({ val }) => val === modeOf(options));
  const names = firstFew(leftOut.map(({ number, name }) => `${Number(number)} ${String(name).trim()}`));
  throw refusal(`Not sent: ${mode?.display} lacks the area of these zones. Give them another one first: ${names}`);
}

/**
 * To be called before a changed arming mode is sent. Throws if the new mode lacks the area of some zones. If the user has
 * moved such zones to another area, returns the edited zones, which then have to be sent first.
 */
export function zonesBeforeMode(
  panel: Panel,
  edited: ReadonlyMap<ConceptKey, ConceptValue | undefined>,
): Item[] | undefined {
  const options = edited.get('system_options');
  if (!options || !isOtherMode(panel, options)) return undefined;
  const storedZones = (pristineOf(panel, 'zone_informations') ?? []) as Item[];
  const sent = (edited.get('zone_informations') ?? []) as Item[];
  const left = storedZones.filter(({ number }) => !findItem(sent, 'number', number));
  checkArmingMode(panel, options as Item, [...left, ...sent]);
  return sent.length && zonesLeftOut(panel, storedZones).length ? sent : undefined;
}
