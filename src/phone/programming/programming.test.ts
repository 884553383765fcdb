/*
 * Checks which concepts a screen asks for, given its needs and the panel's hardware model and
 * family.
 */
import { conceptsFor, type Needs } from '@/common/programming/needs';
import { expect, test } from 'vitest';

// The result is compared as joined text, so the order counts too. In the first two cases only the
// model differs, which adds keyfobs and outputs.
test.each<[Needs | undefined, string, string, string]>([
  ['zones', 'SkyvaneV', 'ZN20', 'zone_informations,area_informations,system_options'],
  ['zones', 'NetvaneQ', 'ZN20', 'zone_informations,area_informations,system_options,keyfobs,output_informations'],
  ['devices', 'ZQ580', 'ZQ580', 'device_informations,system_options,feature_keys'],
  ['zone_tests', 'ZQ580', 'ZQ580', 'system_options,zone_informations'],
  ['path_tests', 'ZQ580', 'ZQ580', 'system_options,communication_paths'],
  [undefined, 'ZQ580', 'ZQ580', ''],
])('the concepts that a screen of %s needs for a %s', (needs, hardware_model, hardware_family, expected) => {
  expect(conceptsFor(needs, { hardware_model, hardware_family }).join()).toBe(expected);
});
