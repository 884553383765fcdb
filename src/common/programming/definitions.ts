import { type PanelDefOptions, PanelDefsAPI } from '@/common/api/panels';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { isLargePanel } from '@/common/config/panel-models';
import { askOnce } from '@/common/lib/ask-once';
import { copy, isBlank } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import type { ConceptDisplay, FieldMeta, PanelDefinition } from './types';

const has = (record: object | undefined, name: string): record is object => !!record && Object.hasOwn(record, name);

const lookUps = {
  getConceptsWithDisplay(this: PanelDefinition): ConceptDisplay[] {
    const concepts = Object.entries(this.panel_def?.CONCEPTS ?? {}) as [ConceptKey, { DISPLAY: ConceptDisplay }][];
    return concepts
      .filter(([key]) => key !== 'messaging_setup' || this.panel_version !== '101')
      .map(([key, { DISPLAY }]) => Object.assign(DISPLAY, { key }));
  },
  getConcepts(this: PanelDefinition): ConceptKey[] {
    const keys = this.getConceptsWithDisplay().map(({ key }) => key);
    return isLargePanel({ hardware_family: this.hardwareProperties?.Family }) ? [...keys, 'feature_keys'] : keys;
  },
  getConceptFieldMeta(this: PanelDefinition, concept: string, field: string): FieldMeta | undefined {
    const concepts = this.panel_def?.CONCEPTS as Record<string, Record<string, FieldMeta>> | undefined;
    const [key, name] = [concept.toLowerCase(), field.toLowerCase()];
    return has(concepts, key) && has(concepts[key], name) ? concepts[key][name] : undefined;
  },
  getConfigItemValues(this: PanelDefinition, name: string): string | undefined {
    const config = this.panel_def?.CONFIG;
    const key = name.toUpperCase();
    return has(config, key) ? (config as Record<string, string>)[key] : undefined;
  },
};

/** The methods are in the prototype, so that copies and comparisons include only the data. */
export const toDefinition = (answer: object): PanelDefinition =>
  Object.assign(Object.create(lookUps) as object, answer) as PanelDefinition;

/** The definitions by model and firmware. Each is only read once, as it never changes. */
const known = new Map<string, Promise<object>>();
function read(asked: { hardware_model?: string | null; firmware_version: number }): Promise<object> {
  const key = JSON.stringify(asked);
  const reading = known.get(key) ?? PanelDefsAPI.get(asked);
  known.set(key, reading);
  reading.catch(() => known.delete(key));
  return reading;
}

class PanelDefinitions {
  /** The models, and the firmware for which there are definitions. */
  readonly getOptions = askOnce((): Promise<PanelDefOptions> => PanelDefsAPI.options());

  /**
   * The definitions of what can be programmed, by model and firmware. Each call returns a new copy, because rules
   * change it in place. Screens that lead to programming read it ahead.
   */
  async generate(model?: string | null, version?: string | number | null): Promise<PanelDefinition> {
    const hardware_model = isBlank(model) ? 'SkyvaneV' : model;
    const firmware_version = parseInt(String(isBlank(version) ? 119 : version), 10);
    return toDefinition(copy(await read({ hardware_model, firmware_version })));
  }

  /** The definition of the newest firmware. */
  async generateHighestVersion(hardware_model: string, international?: boolean): Promise<PanelDefinition> {
    return toDefinition(await PanelDefsAPI.highestVersion({ hardware_model, international }));
  }

  /** The firmware versions that have definitions. */
  async getVersions(model: string, international = false): Promise<number[]> {
    const files = Object.values(await this.getOptions());
    const file = files.findLast((one) => has(one?.MODELS, model.toUpperCase()));
    if (!file) throw new Error(`There is no definition for the model ${model}`);
    const range = file.VERSION_RANGES[international ? 'INTERNATIONAL' : 'DOMESTIC'];
    const last = parseInt(range.split('-')[1] ?? '', 10);
    const versions = file.MODELS[model.toUpperCase()].VERSIONS.map((version) => parseInt(String(version), 10));
    const end = versions.findIndex((version) => version > last);
    return end < 0 ? versions : versions.slice(0, end);
  }

  signedOut(): void {
    known.clear();
  }
}

export const PanelDefinitionService = service(PanelDefinitions);
