import { hasZonesOnly, isLargePanel, isSmallPanel, lacksLimitsOnBus } from '@/common/config/panel-models';
import { sameId } from '@/common/lib/model';
import { withReason } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { armsByAreas } from '../arming';
import { isFrom, isOnHostBus, PanelCapabilitiesService, type PanelRecord } from '../capabilities';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { mayBeSentAgain } from '../write';
import type { UserCode } from './user-code';

const asksPin = ({ selected, card_p_pin }: Item) => selected === true && card_p_pin === true;

/** What a user has besides number, name and code: by family, model and firmware, and by what is chosen for this one. */
export function userCodeFields(panel: Panel, entry: PanelRecord, user: UserCode) {
  const { hardware_model: model, software_version } = entry;
  return {
    /** Can be switched off. */
    active: isLargePanel(entry) && isFrom(172, software_version),
    user_pin: user.profiles.some(asksPin),
    user_level: isSmallPanel(entry),
    /** `arm_only` and `temp`. */
    limits: isSmallPanel(entry) && !(lacksLimitsOnBus(model) && isOnHostBus(panel)),
    snd_to_lks: PanelCapabilitiesService.canSendCodeToLocks(panel, user.record),
    /** `temp_user`, with its first and last day. */
    temp_user: PanelCapabilitiesService.userCodeSupportsTempOption(entry),
    /** The day and the time at which a temporary profile ends, for who has no period of their own. */
    expiretime: isLargePanel(entry) && user.isTempProfileSelected() && user.record.temp_user !== 'Y',
    areas: isSmallPanel(entry) && armsByAreas(panel) && !hasZonesOnly(model),
    profiles: isLargePanel(entry),
  };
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

/** No two users have the same number: properties of its `<programming-field>`. */
export function ownNumber(panel: Panel, user: Item) {
  const holder = user.isNew ? holderOf(panel, user) : undefined;
  const range = panel.getFieldMetaProperty('user_codes', 'number', 'VALIDATION_MSG');
  return {
    checks: { taken: () => !holder },
    messages: {
      ...(range && { pattern: range, maxlength: range }),
      taken: withReason('User number already in use', holder?.name as string | undefined),
    },
  };
}

/** The first day of a temporary user lies after the last. */
export const isPeriodWrong = ({ temp_user, start_date, temp_date }: Item): boolean =>
  temp_user === 'Y' &&
  Boolean(start_date && temp_date) &&
  Date.parse(start_date as string) > Date.parse(temp_date as string);
