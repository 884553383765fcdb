import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Panel } from '@/common/programming/panel';
import type { FieldMeta } from '@/common/programming/types';

export interface FieldGroup {
  /** Empty for the fields without a group. */
  readonly name: string;
  readonly fields: readonly string[];
}

/** The fields of a concept as its definition groups and orders them. */
export function groupsOf(panel: Panel, concept: ConceptKey): FieldGroup[] {
  const { DISPLAY: _, ...fields } = panel.PDS?.panel_def?.CONCEPTS[concept] ?? {};
  const place = ([, { DISPLAY }]: [string, FieldMeta]) => DISPLAY.ORDER ?? 0;
  const groups = new Map<string, string[]>();
  for (const [field, { DISPLAY }] of Object.entries<FieldMeta>(fields).sort((a, b) => place(a) - place(b))) {
    const name = DISPLAY.FORM_GROUP ?? '';
    groups.set(name, [...(groups.get(name) ?? []), field]);
  }
  return [...groups].map(([name, names]) => ({ name, fields: names }));
}
