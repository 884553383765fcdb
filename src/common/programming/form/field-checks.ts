/*
 * Finds wrong values in the fields of a panel's items and supplies the messages shown there.
 * Duplicates are looked up in the lists on request, whereas the cross checks write to the errors
 * of the panel. The messages of the cloud stand in the same place, so both kinds are read and
 * forgotten in the same way.
 */
import { type ConceptKey, PANEL_CONCEPTS, PANEL_SHARED_CONCEPTS } from '@/common/config/panel-concepts';
import { zpad } from '@/common/filters/numbers';
import { numberRangeToCSV } from '@/common/lib/slots';
import { toRaw, watch } from 'vue';
import { looselyEqual } from '../compare';
import { takenItems } from '../concepts';
import { isHostZone, WHOSE_ZONE } from '../capabilities';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { isBeingAdded } from '../sending/underway';
import { mayBeSentAgain } from '../sending/write';
import type { EntityProps } from './entity';

/** A message that names another item with the same value, in this list or in one with which it shares its numbers. */
export function duplicateOf({ panel, concept, entity }: EntityProps, field: string): string | undefined {
  const length = panel.getFieldMetaProperty(concept, field, 'ZEROPAD') ?? 0;
  // Values are compared as text, so padding comes first: with a ZEROPAD of 3, a typed 9 becomes
  // 009 and meets a stored 009.
  const value = zpad(String((entity[field] ?? '') as string), length);
  if (!value || isBeingAdded(panel, concept, entity)) return undefined;
  if (concept === 'zone_informations' && field === 'number' && isHostZone(panel, entity)) return WHOSE_ZONE;
  // A sensor can serve several zones, one for each contact.
  const isOther = (item: Item) => field === 'serial_no' && !looselyEqual(item.contact_no, entity.contact_no);
  // A number outside the overlap mask may be used once in each concept, so then only this list is
  // searched.
  const isShared = panel.isSharedConcept(concept) && panel.getOverlapMask().includes(Number(value));
  const others = isShared ? PANEL_SHARED_CONCEPTS.filter((one) => one !== concept) : [];
  for (const one of [concept, ...others]) {
    // Raw objects are compared, as a reactive proxy is not identical to its target and an item
    // could be found as its own duplicate.
    const found = toRaw(takenItems(panel, one)).find(
      (item) =>
        toRaw(item) !== toRaw(entity) &&
        String((item[field] ?? '') as string) === value &&
        !isOther(item) &&
        !mayBeSentAgain(panel, one, item),
    );
    if (found)
      return `${field === 'serial_no' ? 'Sensor' : field} is already in use (${PANEL_CONCEPTS[one].single_name}) ${(found.name as string | null) ?? ''}`;
  }
  return undefined;
}

// Checks that compare two fields of an item. The message is shown at both.

interface Check {
  readonly words: string;
  readonly fields: (panel: Panel, item: Item) => readonly string[];
  readonly isBroken: (item: Item) => boolean;
}

/**
 * An empty time counts as 0 and a missing one as NaN. Comparisons with NaN are false, so an item
 * that lacks one of the fields breaks no check.
 */
const time = (value: unknown) => (value === '' ? 0 : Number(value ?? NaN));
const areasOf = (value: unknown) => numberRangeToCSV(String((value ?? '') as string));

const FAIL_TIME: Check = {
  words: 'Fail Time must be at least Check-in Time',
  fields: (panel) => ['fail_time', panel.isZQ580Family(panel.panel_model) ? 'ext_chkin' : 'chkin_min'],
  // Equal times pass. An empty ext_chkin still takes precedence over chkin_min, as only null and
  // undefined fall through.
  isBroken: ({ fail_time, ext_chkin, chkin_min }) => time(fail_time) < time(ext_chkin ?? chkin_min),
};
const AREAS: Check = {
  words: 'Access Areas and Egress Areas cannot contain any of the same areas.',
  fields: () => ['acc_areas', 'egr_areas'],
  isBroken({ acc_areas, egr_areas }) {
    const egress = areasOf(egr_areas);
    return areasOf(acc_areas).some((area) => egress.includes(area));
  },
};
/**
 * A check is listed under each field that it reads, so that a change on either side runs it.
 */
const CHECKS: Readonly<Record<string, Check>> = {
  fail_time: FAIL_TIME,
  ext_chkin: FAIL_TIME,
  chkin_min: FAIL_TIME,
  acc_areas: AREAS,
  egr_areas: AREAS,
};

/** Checks only after a change, as wrong values from the panel itself are not the user's fault. */
export function useCrossCheck(props: Readonly<EntityProps>, name: string): void {
  const check = Object.hasOwn(CHECKS, name) ? CHECKS[name] : undefined;
  if (!check) return;
  watch(
    () => props.entity[name],
    () => {
      const { panel, concept, entity } = props;
      const isBroken = check.isBroken(entity);
      // The outcome goes to both fields whichever was changed, so that a correction in one also
      // reaches the other.
      for (const field of check.fields(panel, entity))
        panel.setPanelErrors(undefined, concept, entity.number, field, isBroken, check.words);
    },
  );
}

/** The messages of the cloud, and of the checks above, for a field. */
export function messagesFor({ panel, concept, entity }: EntityProps, field: string): readonly string[] {
  const errors = panel.errors?.[concept as ConceptKey];
  // A record has its messages directly by field, a list first by the number of the item.
  const place = (entity.number === undefined ? errors : errors?.[entity.number]) as
    | Record<string, readonly string[]>
    | undefined;
  return [place?.[field] ?? []].flat();
}
export function forgetMessages({ panel, concept, entity }: EntityProps, field: string): void {
  const errors = panel.errors?.[concept];
  const place = entity.number === undefined ? errors : errors?.[entity.number];
  // Only the field goes. The entry of the item stays, even if it is empty by then.
  if (place) delete (place as Record<string, unknown>)[field];
}
