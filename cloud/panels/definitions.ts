/*
 * Turns a panel's model and firmware version into the description of its programming: which
 * concepts it has, with which fields, and how clients show and check them. The kind found for the
 * two is passed to the describe function of each concept, and the fields that come back are
 * numbered, given tooltips and have their override rules completed. The result is cached by model
 * and version. Definitions for clients are wrapped around these cached concepts, and the demo
 * contents read the same objects.
 */
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { BUILDS } from '../world/systems/firmware';
import type { Concept, Describe } from './concept';
import { area_informations, system_area_information } from './concepts/areas';
import {
  communication,
  communication_paths,
  messaging_setup,
  network_options,
  remote_options,
} from './concepts/communication';
import { card_formats, device_informations } from './concepts/devices';
import { keyfobs } from './concepts/keyfobs';
import { bell_options, favorites, output_groups, output_informations, output_options } from './concepts/outputs';
import {
  favorite_schedules,
  holiday_dates,
  output_schedules,
  schedules,
  time_schedules,
  zwave_setups,
} from './concepts/schedules';
import { lockout_code, menu_display, status_list, system_options, system_reports } from './concepts/system';
import { profiles, user_codes } from './concepts/users';
import { OWN_BUS_ZONES, zone_informations } from './concepts/zones';
import type { Field, Fields, Override, Rule } from './fields';
import { INTERNATIONAL, type Kind, kindOf, mayJoinKeypadBus, type ModelName, MODELS } from './models';
import { TOOLTIPS } from './tooltips';

/** What the panels report about themselves. Nobody can program it, so no definition contains it. */
export type ReportedConcept = 'zone_statuses' | 'capabilities' | 'feature_keys';
/**
 * As CONCEPTS is a full record of this type, a new concept key doesn't compile until it either
 * gets a describe function there or is listed as reported.
 */
export type ProgrammedConcept = Exclude<ConceptKey, ReportedConcept>;

/** The order counts: if two concepts have the same title, the programming pages use the first. */
const CONCEPTS: Readonly<Record<ProgrammedConcept, Describe>> = {
  communication,
  communication_paths,
  network_options,
  remote_options,
  system_options,
  system_reports,
  status_list,
  menu_display,
  messaging_setup,
  bell_options,
  output_options,
  favorites,
  output_informations,
  output_groups,
  device_informations,
  card_formats,
  system_area_information,
  area_informations,
  zone_informations,
  keyfobs,
  lockout_code,
  user_codes,
  profiles,
  time_schedules,
  schedules,
  favorite_schedules,
  output_schedules,
  holiday_dates,
  zwave_setups,
};

/** An override replaces all properties of a field, so the missing ones are added here. */
function completed(rule: Rule, { DISPLAY, VALUES }: Field): Rule {
  // Only override rules have maps of display properties. The map of a DEFAULT rule holds plain
  // strings, which must not reach the cast below.
  if (rule.TYPE !== 'OVERRIDE_FIELD') return rule;
  const map = Object.entries(rule.REFERENCE_VALUES_MAP ?? {}).map(([value, entry]) => {
    const override = entry as Override;
    // Values are replaced as a whole, not merged: an override with its own choices loses those of
    // the field. If neither has any, the key is left out.
    const values = override.VALUES ?? VALUES;
    return [value, { DISPLAY: { ...DISPLAY, ...override.DISPLAY }, ...(values && { VALUES: values }) }];
  });
  return { ...rule, REFERENCE_VALUES_MAP: Object.fromEntries(map) };
}

/**
 * Sets ORDER from the place in the object, counted from 1 and replacing any ORDER the field had,
 * so moving a field in its concept moves it on the page.
 */
const ordered = (fields: Fields): Fields =>
  Object.fromEntries(
    Object.entries(fields).map(([key, field], place) => {
      const TOOLTIP = TOOLTIPS[key];
      // Must be complete before the rules are handled. If they were completed from the plain
      // field, a field would lose its place and tooltip as soon as an override applied.
      const whole = { ...field, DISPLAY: { ...field.DISPLAY, ORDER: place + 1, ...(TOOLTIP && { TOOLTIP }) } };
      return [key, { ...whole, ...(field.RULES && { RULES: field.RULES.map((rule) => completed(rule, whole)) }) }];
    }),
  );

const VERSIONS = [...new Set(BUILDS.map(({ version }) => Number(version)))];
/**
 * The comparison binds tighter than `===`, so this keeps versions from INTERNATIONAL on for true,
 * and lower ones for false. Without a match the result would be -Infinity, so BUILDS needs a
 * version on both sides.
 */
const newestOf = (international: boolean) =>
  Math.max(...VERSIONS.filter((version) => version >= INTERNATIONAL === international));

export type Concepts = Readonly<Partial<Record<ProgrammedConcept, Concept>>>;
const known = new Map<string, Concepts>();

/** All concepts of a kind of panel. They are created only once for each kind, so nobody may change them. */
export function conceptsOf(kind: Kind): Concepts {
  // Describe functions may depend only on what model and version determine, as a later kind with
  // the same key gets the first one's result.
  const key = `${kind.model} ${kind.version}`;
  const found = known.get(key);
  if (found) return found;
  const concepts = Object.entries(CONCEPTS).flatMap(([name, describe]) => {
    const concept = describe(kind);
    // The empty array drops a concept that the kind doesn't have, so its key is absent and the
    // others keep the order of CONCEPTS.
    return concept ? [[name, { ...concept, fields: ordered(concept.fields) }]] : [];
  });
  const made = Object.fromEntries(concepts) as Concepts;
  known.set(key, made);
  return made;
}

/** Whether a concept is a list, even if the panel doesn't have it. */
export const isList = (name: ProgrammedConcept): boolean =>
  ['ZQ580', 'ZN40'].some((model) => conceptsOf(kindOf(model, newestOf(false))!)[name]?.list);

/** The definition as clients read it. Undefined for models without one. */
export function definitionOf(hardwareModel: string, softwareVersion: string | number) {
  const kind = kindOf(hardwareModel, softwareVersion);
  if (!kind) return undefined;
  const { outputs, wirelessOutputs } = kind;
  const concepts = Object.entries(conceptsOf(kind)).map(([name, { title, list = false, full, order, fields }]) => {
    const NAME = title ?? PANEL_CONCEPTS[name as ConceptKey].data_name;
    return [name, { DISPLAY: { NAME, isArray: list, FULL: full ? 'Y' : 'N', ORDER: order }, ...fields }];
  });
  // Families other than ZQ are all reported as ZN20, communicators included. A kind with outputs
  // but no range of wireless ones still gets a first wireless number, 31, but no last one.
  return {
    hardwareProperties: { Model: kind.model, Family: kind.family === 'ZQ' ? 'ZQ580' : 'ZN20' },
    firmwareVersion: kind.version,
    panel_version: String(kind.version),
    panel_def: {
      CONFIG: {
        VALID_ZONES: kind.zones,
        STARTING_WIRELESS_ZONE_INFORMATIONS: '1',
        ENDING_WIRELESS_ZONE_INFORMATIONS: lastWirelessZone(kind),
        ...(outputs && { STARTING_WIRELESS_OUTPUT_INFORMATIONS: String(wirelessOutputs?.[0] ?? 31) }),
        ...(wirelessOutputs && { ENDING_WIRELESS_OUTPUT_INFORMATIONS: String(wirelessOutputs[1]) }),
        STARTING_WIRELESS_DEVICE_INFORMATIONS: '2',
        ENDING_WIRELESS_DEVICE_INFORMATIONS: kind.family === 'ZQ' ? '16' : '8',
      },
      CONCEPTS: Object.fromEntries(concepts),
    },
  };
}

/** The highest number of a wireless zone. On large panels, zones above 500 belong to the door buses. */
const lastWirelessZone = (kind: Kind): string => {
  const zones = kind.family === 'ZQ' ? kind.zones.split(',')[0] : mayJoinKeypadBus(kind) ? OWN_BUS_ZONES : kind.zones;
  // Takes the last run of digits: "1-8, 201-216" gives "216". For the ZQ family the text was cut
  // at the first comma before, so there "1-500, 801-816" gives "500".
  return zones.split(/\D+/).at(-1) ?? '';
};

export const highestDefinitionOf = (hardwareModel: string, international: boolean) =>
  definitionOf(hardwareModel, newestOf(international));

/** The versions for which there are definitions, by model. */
export function definitionOptions() {
  // Each model gets the same list with all versions, domestic and international. Clients can tell
  // them apart by the ranges: if INTERNATIONAL were 600, they would be 100-599 and 600-999.
  const file = (...families: string[]) => ({
    MODELS: Object.fromEntries(
      (Object.keys(MODELS) as ModelName[])
        .filter((model) => families.includes(MODELS[model].family))
        .map((model) => [model.toUpperCase(), { VERSIONS }]),
    ),
    VERSION_RANGES: { DOMESTIC: `100-${INTERNATIONAL - 1}`, INTERNATIONAL: `${INTERNATIONAL}-999` },
  });
  return { large: file('ZQ'), small: file('ZN'), communicators: file('Com') };
}
