/*
 * Checks which options a profile offers by front end, model and firmware, in what order and words,
 * and when lost private doors are removed. Plain records are enough for the options, but the doors
 * need a real `Panel`, because its busy state decides whether any may be dropped.
 */
import { expect, test } from 'vitest';
import { toDefinition } from '../definitions';
import { Panel } from '../panel';
import { dropLostDoors } from './memberships';
import { profileOptions } from './profile-options';

/**
 * The number of options without an `isShown` condition. Another unconditional option has to raise
 * it.
 */
const ALWAYS = 25;
const newer = ['temp_code', 'card_p_pin', 'wifi_setup', 'tech_user', 'lkdn_ovrrd', 'dual_auth'];

// The profile is empty here, so options that look for their field in the record stay hidden. That
// is why the site lacks `lkdn_ovrrd` at firmware 190, while the phone, which goes by the version,
// shows it.
test.each([
  ['phone', 'ZQ580', 170, 'temp_code'],
  ['phone', 'ZQ580', 181, 'temp_code,tech_user,lkdn_ovrrd'],
  ['phone', 'ZQ380', 190, 'temp_code,tech_user,lkdn_ovrrd,dual_auth'],
  ['phone', 'ZQ580', 191, 'tech_user,lkdn_ovrrd,dual_auth'],
  ['phone', 'ZQ580', 670, 'temp_code'],
  ['phone', 'ZQ580', 691, 'tech_user,lkdn_ovrrd,dual_auth'],
  ['site', 'ZQ580', 190, 'temp_code,tech_user,dual_auth'],
  ['site', 'ZQ380', 190, 'temp_code,tech_user'],
] as const)('the %s shows for a %s with firmware %i also %s', (where, hardware_model, version, expected) => {
  const panel = { hardware_family: 'ZQ580', hardware_model, software_version: String(version) };
  const fields = profileOptions(where, panel, {}).map(({ field }) => field);
  expect(fields.filter((field) => newer.includes(field)).join()).toBe(expected);
  expect(fields.filter((field) => !newer.includes(field))).toHaveLength(ALWAYS);
});

test('options that the record has are offered, on the site in its own order and words', () => {
  const panel = { hardware_family: 'ZQ580', hardware_model: 'ZQ580', software_version: '212' };
  const profile = { card_p_pin: false, wifi_setup: false, lkdn_ovrrd: false };
  const labels = profileOptions('site', panel, profile).map(({ label }) => label);
  expect(labels.slice(0, 4)).toEqual(['Arm', 'Profiles', 'Disarm', 'User Codes']);
  expect(labels.slice(-5)).toEqual([
    'System Test',
    'WiFi Setup',
    'Technician User',
    'Lockdown Override',
    'Dual Authority',
  ]);
});

test('a private door is dropped once it is known that the panel has it no more', () => {
  const panel = new Panel(null, 'ZQ580', 212, undefined, toDefinition({ panel_def: { CONCEPTS: {} } }));
  const profile = { private_doors: [3, 4, 9] };
  dropLostDoors(panel, profile);
  panel.setConcept('device_informations', [
    { number: '03', tipe: '1', private_door: 'Y', gy_number: '3', device648: {} },
    { number: '04', tipe: '1', private_door: 'N', gy_number: '4', device648: {} },
  ]);
  // The devices are stored now, but as long as they are busy they don't count as known, so all
  // three doors must stay.
  panel.ensureInitAndMarkBusy('device_informations');
  dropLostDoors(panel, profile);
  expect(profile.private_doors).toEqual([3, 4, 9]);
  panel.markIdle('device_informations');
  // Once idle, 4 goes because its device is not a private door, and 9 because no device has that
  // number.
  dropLostDoors(panel, profile);
  expect(profile.private_doors).toEqual([3]);
});
