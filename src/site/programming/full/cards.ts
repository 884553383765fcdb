import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { isLargePanel } from '@/common/config/panel-models';
import { isFromVersion } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { Popups } from '@/common/ui/popups';
import { saveZQAreaInformation, saveZQCombinedDeviceInfo } from '../session/sending';

/** A card of full programming. Its concepts are edited, sent and retrieved together. */
export interface Card {
  readonly concept: ConceptKey;
  readonly title: string;
  readonly concepts: readonly ConceptKey[];
  readonly send?: () => Promise<void>;
}

interface Joined {
  readonly inner: ConceptKey;
  readonly send: (panel: Panel) => Promise<void>;
}
/** Large panels show some lists within the card of the concept to which these belong. */
function joinedOf(panel: Panel): Partial<Record<ConceptKey, Joined>> {
  if (!panel.isZQ580Family(panel.panel_model)) return {};
  return {
    system_area_information: { inner: 'area_informations', send: saveZQAreaInformation },
    ...(isFromVersion(183, panel.panel_version) && {
      device_informations: { inner: 'card_formats', send: saveZQCombinedDeviceInfo },
    }),
  };
}

/** The cards for all concepts that the definition marks for full programming, in its order. */
export function cardsOf(panel: Panel, concepts: readonly ConceptKey[] = panel.concepts ?? []): Card[] {
  const joined = joinedOf(panel);
  const inner = new Set(Object.values(joined).map((one) => one.inner));
  const cards = panel.fullProgrammingConceptsWithDisplay
    .filter(({ key }) => !inner.has(key) && concepts.includes(key))
    .toSorted((one, other) => (one.ORDER ?? 0) - (other.ORDER ?? 0))
    .map(({ key, NAME }): Card => {
      const title = NAME ?? PANEL_CONCEPTS[key].data_name;
      const more = joined[key];
      if (!more) return { concept: key, title, concepts: [key] };
      return { concept: key, title, concepts: [key, more.inner], send: () => more.send(panel) };
    });
  if (!isLargePanel({ hardware_family: panel.PDS?.hardwareProperties?.Family })) return cards;
  return [...cards, { concept: 'feature_keys', title: 'Feature Keys', concepts: ['feature_keys'] }];
}

/** The concepts that the first card shows, and those on which its fields' rules depend. */
export function firstNeeds(panel: Panel, concepts: readonly ConceptKey[]): ConceptKey[] {
  const shown = cardsOf(panel, concepts)[0]?.concepts ?? [];
  const fields = shown.flatMap((concept) => Object.values(panel.session.panelDefRules?.targetGroups[concept] ?? {}));
  const rules = fields.flatMap((group) => Object.values(group).flat());
  const tests = rules.flatMap((rule) => [
    rule,
    ...(rule.MULTI_REFERENCE ?? []),
    ...(rule.CONDITIONAL_REFERENCES ?? []),
  ]);
  const needed = new Set([...shown, ...tests.map(({ REF_CONCEPT }) => REF_CONCEPT)]);
  return concepts.filter((concept) => needed.has(concept));
}

/** Whether the user has to wait. The rest of a long list doesn't count, as it is read in the background. */
export const isAtWork = (panel: Panel, concepts: readonly ConceptKey[] = panel.concepts ?? []): boolean =>
  panel.allConceptsBusy || concepts.some((concept) => panel.isBusy(concept) && !panel.rest[concept]);

const slotsOf = (panel: Panel, concept: ConceptKey) => panel.session.CONCEPTS?.[concept];
export function isWrong(panel: Panel, concept: ConceptKey, { number, isNew }: Item): boolean {
  const slot = slotsOf(panel, concept)?.NUMBERS?.[Number(number)];
  return (isNew ? slot?.invalidForm : (slot?.ownInvalidForm ?? slot?.invalidForm)) === true;
}

/** The number of items with errors, whether open or not. A record counts as one. */
export function errorsOf(panel: Panel, concepts: readonly ConceptKey[]): number {
  const counts = concepts.map((concept) => {
    const { NUMBERS = {}, FIELDS = {}, invalidRecord } = slotsOf(panel, concept) ?? {};
    const parts = [...Object.values(NUMBERS), ...Object.values(FIELDS)];
    return parts.filter(({ invalidForm }) => invalidForm).length + Number(invalidRecord === true);
  });
  return counts.reduce((sum, count) => sum + count, 0);
}

/** Reads the panel's programming. It replaces edits that were not sent, so this asks before. */
export async function retrieve(panel: Panel, concepts?: readonly ConceptKey[]): Promise<void> {
  const isEdited = (concepts ?? panel.concepts ?? []).some((concept) => panel.changesOf(concept) > 0);
  const words = 'What you changed here is not sent yet. The programming of the panel takes its place.';
  if (isEdited && !(await Popups.confirm('Discard Changes?', words, 'Retrieve', { danger: true }))) return;
  await panel.refresh(concepts);
}
