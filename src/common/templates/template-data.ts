/*
 * Converts between a panel's programming and the image that a template stores. imageOf copies
 * values out of a panel, receiverCommunicationOf derives the kind of connection from such an
 * image, and applyImage writes an image back into a panel. Communications has two shapes, an array
 * of paths or an object by concept, and both readers must handle either.
 */
import type { PanelImage, TemplateData } from '@/common/api/templates';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, sameId } from '@/common/lib/model';
import { withoutMarks } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';

/** The section for each concept, in templates and in changes for many panels. */
export const SECTIONS = [
  ['Communications', 'communication_paths'],
  ['Communications', 'communication'],
  ['RemoteOptions', 'remote_options'],
  ['SystemOptions', 'system_options'],
  ['SystemReports', 'system_reports'],
  ['StatusList', 'status_list'],
  ['BellOptions', 'bell_options'],
  ['OutputOptions', 'output_options'],
  ['LockoutCode', 'lockout_code'],
] as const satisfies readonly (readonly [keyof PanelImage, ConceptKey])[];

type Enabled = TemplateData['enabled'];

/** Copies the included parts of the panel's programming. */
export function imageOf(panel: Panel, { Panel: included }: Enabled): PanelImage {
  const sections: Record<string, Record<string, unknown>> = {};
  // Two concepts share Communications, so the section is created once and then extended. A concept
  // the panel lacks is stored as null, which applyImage skips.
  for (const [section, concept] of SECTIONS) (sections[section] ??= {})[concept] = copy(panel[concept] ?? null);
  const isIncluded = ({ number }: Item) => {
    // isOpen and number don't count as a choice: { isOpen: true, number: true } leaves the path
    // out, while one more field set to true includes it.
    const { isOpen: _, number: _number, ...fields } = included.communication_paths?.[String(number)] ?? {};
    return Object.values(fields).includes(true);
  };
  // A path left out becomes {} and keeps its place in the array. Without any path list this is
  // undefined, and Communications keeps its object shape.
  const paths = panel.communication_paths?.map((path) =>
    isIncluded(path) ? { communication_path: copy(withoutMarks(path)) } : {},
  );
  return {
    ...(sections as unknown as PanelImage),
    ...(paths && { Communications: paths }),
    panel_id: panel.panel_id as number | null,
    panel_model: panel.panel_model!,
    panel_version: String(panel.panel_version),
    concepts: [...panel.concepts!],
  };
}

const CELL_PATH = 'L';
const CELL = '6';

/** The kind of connection of panels that are programmed with this template. */
export function receiverCommunicationOf({ Communications: ways }: PanelImage): 'CELL' | 'NET' {
  // One matching path is enough: of three paths, a single one with comm_type 'L' gives 'CELL'.
  const isCellular = Array.isArray(ways)
    ? ways.some(({ communication_path: path }) => path?.comm_type === CELL_PATH)
    : ways.communication?.com_type === CELL || ways.communication?.back_cell === 'Y';
  return isCellular ? 'CELL' : 'NET';
}

/** Applies a template to a panel. Empty parts leave the panel's own values. */
export function applyImage(panel: Panel, image: PanelImage): void {
  for (const [section, concept] of SECTIONS) {
    const records = image[section];
    // An array of paths has no concepts to look up; it is handled after this loop.
    if (!records || Array.isArray(records)) continue;
    const record = (records as Partial<Record<ConceptKey, Item | null>>)[concept];
    if (record && Object.keys(record).length > 0) Object.assign(panel, { [concept]: record });
  }
  if (!Array.isArray(image.Communications)) return;
  for (const { communication_path: stored } of image.Communications) {
    // Paths are matched by number, not position. An entry of {} has no stored path and so matches
    // nothing.
    const path = panel.communication_paths?.find(({ number }) => stored && sameId(number, stored.number));
    // Merges into the existing path, so fields that the template lacks keep the panel's values.
    if (path) Object.assign(path, stored);
  }
}
