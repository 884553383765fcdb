import { hasZonesOnly, isLargePanel, isSmallPanel, lacksLimitsOnBus } from '@/common/config/panel-models';
import { sameId } from '@/common/lib/model';
import { withReason } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { armsByAreas } from '../arming';
import { isFromVersion, isOnHostBus, PanelCapabilitiesService, type PanelRecord } from '../capabilities';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { isBeingAdded } from '../sending/underway';
import { mayBeSentAgain } from '../sending/write';
import type { UserCode } from './user-code';

const asksPin = ({ selected, card_p_pin }: Item) => selected === true && card_p_pin === true;

/**
 * The further fields of a user besides number, name and code. They depend on the panel's family, model and firmware,
 * and on the user's other settings.
 */
export function userCodeFields(panel: Panel, entry: PanelRecord, user: UserCode) {
  const { hardware_model: model, software_version } = entry;
  return {
    /** The user can be switched off. */
    active: isLargePanel(entry) && isFromVersion(172, software_version),
    user_pin: user.profiles.some(asksPin),
    user_level: isSmallPanel(entry),
    /** `arm_only` and `temp`. */
    limits: isSmallPanel(entry) && !(lacksLimitsOnBus(model) && isOnHostBus(panel)),
    snd_to_lks: PanelCapabilitiesService.canSendCodeToLocks(panel, user.record),
    /** `temp_user`, with its first and last day. */
    temp_user: PanelCapabilitiesService.userCodeSupportsTempOption(entry),
    /** The end of a temporary profile, for users without dates of their own. */
    expiretime: isLargePanel(entry) && user.isTempProfileSelected() && user.record.temp_user !== 'Y',
    areas: isSmallPanel(entry) && armsByAreas(panel) && !hasZonesOnly(model),
    profiles: isLargePanel(entry),
  };
}

/** Another user with the same number. */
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

/** Properties for the `<programming-field>` of the number, which must be unique. */
export function ownNumber(panel: Panel, user: Item) {
  const holder = user.isNew && !isBeingAdded(panel, 'user_codes', user) ? holderOf(panel, user) : undefined;
  const range = panel.getFieldMetaProperty('user_codes', 'number', 'VALIDATION_MSG');
  return {
    checks: { taken: () => !holder },
    messages: {
      ...(range && { pattern: range, maxlength: range }),
      taken: withReason('User number already in use', holder?.name as string | undefined),
    },
  };
}

/** Whether the first day of a temporary user is after the last day. */
export const isPeriodWrong = ({ temp_user, start_date, temp_date }: Item): boolean =>
  temp_user === 'Y' &&
  Boolean(start_date && temp_date) &&
  Date.parse(start_date as string) > Date.parse(temp_date as string);
