import { type ByModel, hasZonesOnly, isLargePanel, isSmallPanel, lacksLimitsOnBus } from '@/common/config/panel-models';
import type { Rules } from '@/common/forms/rules';
import { sameId } from '@/common/lib/model';
import { withReason } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { isFrom, PanelCapabilitiesService, type PanelRecord } from '../gates';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { mayBeSentAgain } from '../write';
import type { UserCode } from './user-code';

const asksPin = ({ selected, card_p_pin }: Item) => selected === true && card_p_pin === true;

const isOnBus = (panel: Panel) => ['E', 'D'].includes(String(panel.system_options?.kpad_input));

/** What a user has besides number, name and code: by family, model and firmware, and by what is chosen for this one. */
export function userCodeFields(panel: Panel, entry: PanelRecord, user: UserCode) {
  const { hardware_model: model, software_version, arming_system } = entry;
  return {
    /** Can be switched off. */
    active: isLargePanel(entry) && isFrom(172, software_version),
    user_pin: user.profiles.some(asksPin),
    user_level: isSmallPanel(entry),
    /** `arm_only` and `temp`. */
    limits: isSmallPanel(entry) && !(lacksLimitsOnBus(model) && isOnBus(panel)),
    snd_to_lks: PanelCapabilitiesService.canSendCodeToLocks(panel, user.record),
    /** `temp_user`, with its first and last day. */
    temp_user: PanelCapabilitiesService.userCodeSupportsTempOption(entry),
    /** The day and the time at which a temporary profile ends, for who has no period of their own. */
    expiretime: isLargePanel(entry) && user.isTempProfileSelected() && user.record.temp_user !== 'Y',
    areas: isSmallPanel(entry) && arming_system === 'AREA' && !hasZonesOnly(model),
    profiles: isLargePanel(entry),
  };
}

const LAST_NUMBERS: Readonly<Record<string, number>> = {
  ZN40: 99,
  ZNLP: 99,
  SkyvaneV: 20,
  NetvaneV: 20,
  NetvaneQ: 20,
  Twinvane: 20,
} satisfies ByModel<number>;
function lastNumber(entry: PanelRecord): number | undefined {
  if (isLargePanel(entry)) return 9999;
  return isSmallPanel(entry) ? (LAST_NUMBERS[entry.hardware_model ?? ''] ?? 30) : undefined;
}

function digits(least: number, most: number): Omit<Rules, 'type'> {
  const words = least === most ? `Needs ${least} digits` : `Needs ${least} to ${most} digits`;
  const messages = { pattern: words, minlength: words, maxlength: words };
  return { pattern: /\d*/, minlength: least, maxlength: most, messages };
}

/** Another user of the list that has the number. */
function holderOf(panel: Panel, user: Item): Item | undefined {
  const users = toRaw(panel.user_codes) ?? [];
  return users.find(
    (one) =>
      toRaw(one) !== toRaw(user) &&
      !one.isNew &&
      sameId(one.number, user.number) &&
      !mayBeSentAgain(panel, 'user_codes', one),
  );
}

/** What number, name, code and PIN must be: properties of their `<programming-field>`. */
export function userCodeRules(panel: Panel, entry: PanelRecord, user: Item) {
  const max = lastNumber(entry);
  const range = `Valid numbers are 1-${max}`;
  const holder = user.isNew ? holderOf(panel, user) : undefined;
  return {
    number: {
      ...(max !== undefined && { pattern: /\d*/, min: 1, max }),
      maxlength: 4,
      checks: { taken: () => !holder },
      messages: {
        pattern: range,
        min: range,
        max: range,
        maxlength: range,
        taken: withReason('User number already in use', holder?.name as string | undefined),
      },
    },
    name: { maxlength: isLargePanel(entry) ? 32 : 16 },
    code: isLargePanel(entry) && entry.arming_system === 'AREA' ? digits(3, 12) : digits(4, 4),
    user_pin: digits(1, 6),
  };
}

/** The first day of a temporary user lies after the last. */
export const isPeriodWrong = ({ temp_user, start_date, temp_date }: Item): boolean =>
  temp_user === 'Y' &&
  Boolean(start_date && temp_date) &&
  Date.parse(start_date as string) > Date.parse(temp_date as string);
