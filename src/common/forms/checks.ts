import { isMissing } from '@/common/lib/model';
import { type MaybeRefOrGetter, toValue } from 'vue';
import type { Check } from './rules';

// Rules that depend on more than the field itself: `<text-field :checks="twEquals(user.password)">`. Each sets one key.
// Combine several with `{ ...twEquals(a), ...twGreaterThan(b) }`.

type Checks = Record<string, Check>;

const asText = (value: unknown) => String(value);

/** A number equals the same number as text. A missing value equals another missing one, but not an empty text. */
export const twEquals = (other: MaybeRefOrGetter<unknown>): Checks => ({
  equals(value) {
    const wanted = toValue(other);
    if (isMissing(value) || isMissing(wanted)) return isMissing(value) && isMissing(wanted);
    return asText(value) === asText(wanted);
  },
});

type Bound = MaybeRefOrGetter<string | number | null | undefined>;

const whole = (value: unknown) => Number.parseInt(String(value), 10);

export const twGreaterThan = (bound: Bound): Checks => ({
  greaterThan: (_, text) => text === '' || !toValue(bound) || whole(text) > whole(toValue(bound)),
});
export const twGreaterThanOrEqual = (bound: Bound): Checks => ({
  greaterThanOrEqual: (_, text) => text === '' || !toValue(bound) || whole(text) >= whole(toValue(bound)),
});
/** Without a bound, every value is wrong. No caller yet. */
export const twLowerThan = (bound: Bound): Checks => ({
  lowerThan: (_, text) => text === '' || whole(text) < whole(toValue(bound)),
});

/** The name of a new template must be unique. Wrong as long as the other templates are not loaded. */
export const twUniqueTemplateName = (
  templates: MaybeRefOrGetter<readonly { readonly name?: string | null }[] | null | undefined>,
): Checks => ({
  unique(_, text) {
    const known = toValue(templates);
    return known ? !known.some(({ name }) => name?.toLowerCase() === text.toLowerCase()) : false;
  },
});

/**
 * The value must be that of a field in one of the list's entries. An empty value is right if the list has entries.
 */
export const twValidAgainstList = <E>(
  list: MaybeRefOrGetter<readonly E[] | null | undefined>,
  field: keyof E,
  nullIsValid: MaybeRefOrGetter<boolean> = false,
): Checks => ({
  validItem(value) {
    if (toValue(nullIsValid) && isMissing(value)) return true;
    return (toValue(list) ?? []).some((entry) => {
      const known: unknown = entry[field] ?? null;
      if (value === undefined) return true;
      return known === value || (value !== null && asText(known).toLowerCase() === asText(value).toLowerCase());
    });
  },
});
