/*
 * Links each list concept to the key that wraps one of its items in the cloud's answers, and
 * builds the texts by which messages and comparisons know an item.
 */
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import type { Item } from './types';

/** The cloud's name for an item of each list. Answers are lists of `{ zone_information: … }`. */
export const ITEM_KEYS = {
  communication_paths: 'communication_path',
  output_groups: 'output_group',
  favorites: 'favorite',
  output_informations: 'output_information',
  device_informations: 'device_information',
  area_informations: 'area_information',
  zone_informations: 'zone_information',
  time_schedules: 'time_schedule',
  schedules: 'schedule',
  favorite_schedules: 'favorite_schedule',
  output_schedules: 'output_schedule',
  user_codes: 'user_code',
  profiles: 'profile',
  keyfobs: 'keyfob',
  capabilities: 'capability',
  zwave_setups: 'zwave_setup',
  card_formats: 'card_format',
  holiday_dates: 'holiday_date',
  feature_keys: 'feature_key',
  zone_statuses: 'zone_status',
} as const;

/**
 * Gives undefined for concepts that are not in the table. `Object.hasOwn` keeps inherited names
 * such as `toString` from passing as concepts.
 */
export const itemKeyOf = (concept: string): string | undefined =>
  Object.hasOwn(ITEM_KEYS, concept) ? ITEM_KEYS[concept as keyof typeof ITEM_KEYS] : undefined;

/**
 * A missing or null name becomes an empty string, which `nameOf` then drops, so no stray space is
 * left at the end.
 */
export const nameIn = ({ name }: Item): string => String((name ?? '') as string).trim();

/** How messages name it: "Zone 005 HALL MOTION". */
export const nameOf = (concept: ConceptKey, item: Item): string =>
  [PANEL_CONCEPTS[concept].single_name ?? PANEL_CONCEPTS[concept].data_name, item.number, nameIn(item)]
    .filter(Boolean)
    .join(' ');
