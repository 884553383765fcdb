import type { FieldTemplate, MassChange, PanelImage, ProgrammingTemplate, TemplateData } from '@/common/api/templates';
import { isSkyvaneFamily } from '@/common/config/panel-models';
import { isRecord } from '../core/records';
import { JobFailure } from '../jobs/jobs';
import { check, type FieldErrors } from './check';
import { typeFor } from './concepts/communication';
import { isList, type ProgrammedConcept } from './definitions';
import { type Item, Memory, textOf } from './memory';
import { type Kind, kindOf } from './models';
import { refusal } from './orders';
import type { Panel } from './panels';

/** The concepts that a field list can change. */
export const LISTED = ['communication', 'remote_options', 'system_options', 'system_reports'] as const;
/** The single records that an image can change, besides the communication paths. */
const PICTURED = [...LISTED, 'status_list', 'bell_options', 'output_options', 'lockout_code'] as const;
/** The newest firmware, which has every field. */
export const NEWEST = 214;

/** The model of the templates for a panel. All large panels have the same one, and so do the communicators. */
export const templateModelOf = ({ family, model }: Kind): string =>
  family === 'ZQ' ? 'ZQ580' : isSkyvaneFamily(model) ? 'SKYVANE' : model;

type Part = readonly [concept: ProgrammedConcept, fields: Item];

/** Whether a field is included. */
type Included = (field: string) => unknown;
const only = (record: unknown, isIncluded: Included): Item =>
  Object.fromEntries(
    Object.entries(isRecord(record) ? record : {}).filter(([field, value]) => value !== null && isIncluded(field)),
  );
const all = () => true;

/** The template itself says by which way the panel reports, not one of its fields. */
function partsOfList(template: FieldTemplate, kind: Kind): Part[] {
  const com_type = typeFor(kind, template.receiver_communication) ?? null;
  const communication = { ...template.communication, com_type };
  return LISTED.map((concept) => [concept, only({ ...template, communication }[concept], all)]);
}

/** The included fields of the records in an image. */
function partsOfImage(image: PanelImage, isIncluded: (concept: ProgrammedConcept, number?: string) => Included) {
  const { Communications, ...sections } = image;
  const paths = (Array.isArray(Communications) ? Communications : []).flatMap((place): Part[] => {
    const path = place?.communication_path;
    if (!path?.number) return [];
    const includes = isIncluded('communication_paths', textOf(path.number));
    return [['communication_paths', only(path, (field) => field === 'number' || includes(field))]];
  });
  const records: Item = Object.assign({}, ...[Communications, ...Object.values(sections)].filter(isRecord));
  return [...paths, ...PICTURED.map((concept): Part => [concept, only(records[concept], isIncluded(concept))])];
}

function partsOf(template: ProgrammingTemplate, kind: Kind): Part[] {
  if (!('template_data' in template)) return partsOfList(template, kind);
  const { enabled, ...image } = JSON.parse(template.template_data) as TemplateData;
  const { communication_paths: paths, ...records } = enabled.Panel;
  return partsOfImage(image, (concept, number) => {
    const fields = number ? paths?.[number] : records[concept as keyof typeof records];
    return (field) => fields?.[field];
  });
}

/** Why panels of its model would refuse a template. Undefined if they accept it. */
export function whyNotTemplate(template: ProgrammingTemplate): FieldErrors | undefined {
  const model = template.hardware_model === 'SKYVANE' ? 'Twinvane' : template.hardware_model;
  const kind = kindOf(model, NEWEST)!;
  const memory = new Memory(
    () => kind,
    (name) => (isList(name) ? [] : undefined),
  );
  for (const [concept, fields] of partsOf(template, kind)) {
    const { errors } = memory.concept(concept) ? check(memory, concept, fields) : {};
    if (errors) return errors;
  }
  return undefined;
}

/** A new communication path needs both its types. */
function newPath(panel: Panel, fields: Item): Item {
  if (!('path_type' in fields && 'comm_type' in fields))
    throw new JobFailure({ message: `The panel has no path ${textOf(fields.number)}` });
  return { acct_num: panel.own.find('communication_paths', 1)?.acct_num, ...fields };
}

/**
 * Writes the parts that the panel knows: all of them, or none if it refuses one. Returns whether there was anything to
 * write.
 */
function write(panel: Panel, parts: readonly Part[]): boolean {
  const writes = parts.flatMap(([concept, fields]) => {
    const known = panel.own.concept(concept);
    if (!known || !Object.keys(fields).some((field) => field !== 'number' && field in known.fields)) return [];
    panel.refresh(concept);
    const isThere = panel.has(concept, fields.number);
    const { item, errors } = isThere
      ? panel.check(concept, fields, fields.number)
      : panel.check(concept, newPath(panel, fields));
    if (errors) throw refusal(errors);
    return [() => panel.write(concept, item)];
  });
  for (const one of writes) one();
  return writes.length > 0;
}

/** Writes the fields that a template includes. */
export function programFrom(panel: Panel, template: ProgrammingTemplate): void {
  write(panel, partsOf(template, panel.kind));
}

/** Writes a change that is meant for many panels. */
export function applyChange(panel: Panel, change: MassChange): void {
  const parts = partsOfImage(change, () => all);
  if (!write(panel, parts)) throw new JobFailure({ message: 'The panel has no such settings' });
}
