import type { FieldTemplate, ProgrammingTemplate, TemplateData } from '@/common/api/templates';
import { isRecord } from '../core/records';
import type { ProgrammedConcept } from './definitions';
import type { Item } from './memory';
import type { Kind } from './models';
import { refusal } from './orders';
import type { Panel } from './panels';

/** The concepts of which a field list sets something. */
export const LISTED = ['communication', 'remote_options', 'system_options', 'system_reports'] as const;

/** The model of the templates that a panel takes: the large ones share theirs, and so do the communicators. */
export const templateModelOf = ({ family, model }: Kind): string =>
  family === 'ZQ' ? 'ZQ580' : family === 'Com' && model !== 'NetvaneQ' ? 'SKYVANE' : model;

type Part = readonly [concept: ProgrammedConcept, fields: Item];

const only = (record: Item, isIncluded: (field: string, value: unknown) => unknown): Item =>
  Object.fromEntries(Object.entries(record).filter(([field, value]) => isIncluded(field, value)));

const partsOfList = (template: FieldTemplate): Part[] =>
  LISTED.map((concept) => [concept, only(template[concept], (_, value) => value !== null)]);

function partsOfImage({ enabled, ...sections }: TemplateData): Part[] {
  const { communication_paths: pathFields = {}, ...fields } = enabled.Panel;
  const { Communications } = sections;
  const paths = Array.isArray(Communications)
    ? Communications.flatMap(({ communication_path: path }) => (path ? [path] : []))
    : [];
  const records: Record<string, Item> = Object.assign({}, ...Object.values(sections).filter(isRecord));
  return [
    ...paths.map((path): Part => {
      const included = pathFields[String(path.number)];
      return ['communication_paths', only(path, (field) => field === 'number' || included?.[field])];
    }),
    ...Object.entries(fields).map(([concept, included]): Part => [
      concept as ProgrammedConcept,
      only(records[concept], (field) => included[field]),
    ]),
  ];
}

/** Writes what a template includes: all of it, or nothing where the panel refuses a part. */
export function programFrom(panel: Panel, template: ProgrammingTemplate): void {
  const parts = 'template_data' in template ? partsOfImage(JSON.parse(template.template_data)) : partsOfList(template);
  const writes = parts.map(([concept, fields]) => {
    const known = panel.has(concept, fields.number) ? fields.number : undefined;
    const { item, errors } = panel.check(concept, fields, known);
    if (errors) throw refusal(errors);
    return () => panel.write(concept, item);
  });
  for (const write of writes) write();
}
