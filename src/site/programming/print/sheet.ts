/*
 * Builds the printable sections of one concept from the stored values of a panel. `sectionsOf`
 * first makes a view of the panel without unsent edits, then chooses a layout by concept: lines
 * from item-rows.ts, a list of items, a single record, or key fobs with a section for each button.
 * The helpers inside it share that view, the items and the hide rules. Values become text through
 * `printed`, and those the user has no right to read are masked on the way. Hide rules are applied
 * to lists and key fobs.
 */
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { PanelDefRuleService } from '@/common/programming/apply-rules';
import { MASK, printed } from '@/common/programming/form/printed';
import type { Panel } from '@/common/programming/panel';
import type { ConceptDisplay, FieldMeta, Item } from '@/common/programming/types';
import { toRaw } from 'vue';
import { groupsOf } from '../fields/groups';
import { cardLines, deviceLines, hasCardFormats, type Line, zoneLines } from './item-rows';

/** Rows that belong together, below the name of their item or group. */
export interface Section {
  /**
   * Absent where rows are printed without a heading, as for the system-wide settings of areas.
   */
  readonly title?: string;
  readonly kind?: 'item' | 'group';
  readonly rows: readonly (readonly [name: string, value: string])[];
}
export interface Rights {
  /**
   * Covers passwords and the codes of users, but not the remote key, which has a right of its own.
   */
  readonly mayReveal: boolean;
  readonly maySeeRemoteKey: boolean;
  readonly hasPrivateDoors: boolean;
}

type Field = readonly [key: string, meta: FieldMeta];

/** The system-wide settings of areas are printed with the areas. */
export const printedConcepts = (all: readonly ConceptDisplay[], isBackup: boolean): ConceptDisplay[] =>
  all
    .filter(({ key, FULL }) => key !== 'system_area_information' && (isBackup || FULL === 'Y'))
    .sort((one, other) => (one.ORDER ?? 0) - (other.ORDER ?? 0));

/**
 * Looked up by the `buttons` value of the fob. The names must equal the names of the field groups,
 * since `keyfobs` compares them exactly.
 */
const FOB_BUTTONS: Readonly<Record<string, readonly string[]>> = {
  1: ['Top'],
  2: ['Top', 'Bottom'],
  4: ['Top', 'Bottom', 'Right', 'Left'],
};

/**
 * The codes of users are named here by key, so they are masked whatever data type their definition
 * has.
 */
const isSecret = (concept: ConceptKey, [key, { DISPLAY }]: Field) =>
  DISPLAY.Data_Type === 'Password' || (concept === 'user_codes' && ['code', 'user_pin'].includes(key));

/**
 * The concept must have a definition in the panel, as its absence is not handled. The result is a
 * new array, so callers may sort it in place.
 */
function groupsIn(panel: Panel, concept: ConceptKey): [group: string, fields: Field[]][] {
  const metas = panel.PDS!.panel_def!.CONCEPTS[concept]!;
  return groupsOf(panel, concept).map(({ name, fields }) => [name, fields.map((key) => [key, metas[key]])]);
}
/** The order of the groups: first the one without a name, then from Z to A. So a key fob begins with its top button. */
const inPrintOrder = ([one]: readonly [string, unknown], [other]: readonly [string, unknown]) =>
  Number(other === '') - Number(one === '') || other.localeCompare(one);

/**
 * One concept of a panel as text. It is computed at once, because a component for each of thousands of values would
 * take seconds. Shows what the panel has, without unsent edits.
 */
export function sectionsOf(shown: Panel, concept: ConceptKey, rights: Rights): Section[] {
  // The stored values become own properties that shadow the edited ones, while methods and
  // everything else come from the panel behind it. `toRaw` keeps Vue from tracking the reads that
  // reach that panel.
  const panel = Object.assign(Object.create(toRaw(shown)) as Panel, shown.pristine);
  // A list stays as it is, a single record becomes a list of one, and a missing concept an empty
  // list.
  const items = [shown.pristine[concept as 'zone_informations'] ?? []].flat();

  const valueOf = (of: ConceptKey, item: Item, field: Field) => {
    // Definitions may write a key in capitals, but the item is read with the key in lower case.
    const value = printed(field[1], item[field[0].toLowerCase()]);
    const mayBeRead = field[0] === 'crypt_key' ? rights.maySeeRemoteKey : rights.mayReveal || !isSecret(of, field);
    // An empty value stays empty, so the mask appears only where there is something to hide.
    return mayBeRead ? value : value && MASK;
  };
  const rowsOf = (of: ConceptKey, item: Item, fields: readonly Field[]) =>
    fields.map((field) => [field[1].DISPLAY.NAME ?? '', valueOf(of, item, field)] as const);

  const rules = Object.values(panel.session.panelDefRules?.targetGroups[concept] ?? {}).flatMap(
    ({ hideRules }) => hideRules,
  );
  /** Rules search the list for the item's number. In a list with this item alone they find it at once. */
  function hiddenIn(item: Item): (field: Field) => boolean {
    // Without rules or without a number to look for, nothing is hidden.
    if (!rules.length || item.number === undefined) return () => false;
    // The session is copied with an empty CONCEPTS, so what the rules write there neither reaches
    // the panel nor carries over from one item to the next.
    const alone = Object.assign(Object.create(panel) as Panel, {
      [concept]: [item],
      session: { ...panel.session, CONCEPTS: {} },
    });
    PanelDefRuleService.processRules(rules, alone, item.number);
    return ([key]) => alone.getFieldSessionProperty(concept, key, 'hiddenByRule', item.number);
  }

  // An empty name counts as missing and gives way to the concept's name with the number, like
  // "Communication Path 01".
  const nameOf = ({ name, number }: Item) =>
    String((name as string) || `${PANEL_CONCEPTS[concept].single_name} ${number}`);
  const titled = (item: Item, rows: Section['rows']): Section => ({ title: nameOf(item), kind: 'item', rows });
  const isNamed = ([, { DISPLAY }]: Field) => Boolean(DISPLAY.NAME);

  // Fields without a display name are dropped only from the unnamed group; a named group keeps all
  // its fields. A panel without this record gives no sections.
  function single(of: ConceptKey, hasTitles: boolean): Section[] {
    const record = panel.pristine[of as 'system_options'];
    if (!record) return [];
    return groupsIn(panel, of).map(([group, fields]) => {
      const rows = rowsOf(of, record, group ? fields : fields.filter(isNamed));
      return group && hasTitles ? { title: group.toUpperCase(), kind: 'group', rows } : { rows };
    });
  }

  function list(isPrinted: (field: Field) => boolean): Section[] {
    const fields = groupsIn(panel, concept)
      .sort(inPrintOrder)
      .flatMap(([, group]) => group)
      .filter(isPrinted);
    return items.map((item) => {
      // Worked out for each item, because a rule may hide a field for one and show it for another.
      const isHidden = hiddenIn(item);
      return titled(
        item,
        rowsOf(
          concept,
          item,
          fields.filter((field) => !isHidden(field)),
        ),
      );
    });
  }

  // The unnamed group sorts first and becomes the section of the fob itself; its buttons follow as
  // groups. A fob with `buttons` 2 gives its own section, then TOP and BOTTOM. An unknown value
  // leaves only the fob's own section.
  function keyfobs(): Section[] {
    const groups = groupsIn(panel, concept).sort(inPrintOrder);
    return items.flatMap((fob) => {
      const isHidden = hiddenIn(fob);
      const buttons = FOB_BUTTONS[String(fob.buttons)] ?? [];
      return groups
        .filter(([group]) => !group || buttons.includes(group))
        .map(([group, fields]): Section => {
          const rows = rowsOf(
            concept,
            fob,
            fields.filter((field) => !isHidden(field)),
          );
          return group ? { title: group.toUpperCase(), kind: 'group', rows } : titled(fob, rows);
        });
    });
  }

  const byLines = (lines: (item: Item, words: (field: string) => string) => Line[]): Section[] =>
    items.map((item) => {
      // Uses the definition of the field. Values that lines take straight from the item are
      // printed without one, two lines below.
      const words = (field: string) => printed(panel.getFieldMeta(concept, field), item[field]);
      return titled(
        item,
        lines(item, words).map(([name, value]) => [name, printed(undefined, value)]),
      );
    });

  switch (concept) {
    case 'zone_informations':
      return byLines(zoneLines);
    case 'device_informations':
      return byLines((device, words) => deviceLines(device, words, panel, rights.hasPrivateDoors));
    case 'card_formats':
      return hasCardFormats(panel) ? byLines(cardLines) : [];
    case 'area_informations':
      return [...single('system_area_information', false), ...list(() => true)];
    case 'keyfobs':
      return keyfobs();
    case 'schedules':
      // One line for the whole concept, as the times themselves are not listed.
      return [{ rows: [['Times Programmed', panel.permanentScheduleHasTimes() ? 'Yes' : 'No']] }];
    default:
      // The shape of the stored value decides: an array is printed item by item, anything else as
      // one record.
      return Array.isArray(shown.pristine[concept as 'zone_informations']) ? list(isNamed) : single(concept, true);
  }
}
