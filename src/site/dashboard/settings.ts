import { hasStatus } from '@/common/api/http';
import type { UserSettings } from '@/common/api/roles';
import { inTurn, saveEdits } from '@/common/api/save-edits';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { editsOf, isEdited, lastRead, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { UserSettingsService } from '@/common/session/user-settings-service';
import type { Order } from '@/common/widgets/table/columns';
import { promiseTimeout } from '@vueuse/core';
import { ref, watch } from 'vue';

const APP = 'Tradewell';
/** How long the page waits for its stored settings, in ms. Then it opens without them. */
const LONGEST_WAIT = 1000;
export const FIRST_ORDER: Order = 'customer';

const defaults = () => copy(UserSettingsService.getUserSettingsDefaults());

/** The user's settings for this page and dealer. They are read once, and kept for the next visit. */
class Arrangement {
  whose = '';
  isRead = false;
  settings: UserSettings = defaults();
  order = FIRST_ORDER;

  signedOut(): void {
    this.open('');
  }
  open(whose: string): void {
    Object.assign(this, { whose, isRead: false, settings: defaults(), order: FIRST_ORDER });
    noteRead(this.settings);
  }
}
const arrangement = service(Arrangement);

/** Undefined if nothing is stored yet. */
async function stored(dealerId: number): Promise<UserSettings | undefined> {
  try {
    const settings = await UserSettingsService.getUserSettings(dealerId, APP);
    return settings?.hasUserSettings ? settings : undefined;
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return undefined;
  }
}

/** Reads the stored settings. What the user has changed meanwhile stays. */
async function read(dealerId: number): Promise<void> {
  const { whose, settings } = arrangement;
  const found = await stored(dealerId);
  if (arrangement.whose !== whose) return;
  if (!found) UserSettingsService.setDefaults(dealerId, APP);
  const now = { ...defaults(), ...found };
  const edited = editsOf(settings)(now);
  noteRead(settings, now);
  arrangement.isRead = true;
  Object.assign(settings, edited);
}

const whoseIs = (dealerId: number) => `${dealerId} ${UserService.user?.person_id}`;

/**
 * Stores only what was changed in this tab. Other tabs of the same user keep their settings, and don't affect this one.
 */
async function write(dealerId: number, whose: string, settings: UserSettings): Promise<void> {
  if (whoseIs(dealerId) !== whose || !isEdited(settings)) return;
  const sent = copy(settings);
  const edited = copy(settings);
  noteRead(edited, lastRead(settings) as UserSettings);
  await saveEdits(`dashboard of ${whose}`, edited, {
    read: async () => ({ ...defaults(), ...(await stored(dealerId)) }),
    write: (next) => UserSettingsService.updateUserSettings(dealerId, APP, next),
  });
  noteRead(settings, sent);
}

/**
 * The maker's staff and parent dealers look at the pages of many dealers. Their settings are neither read nor stored.
 */
const isStored = () => !UserService.isParentDealerLogin() && !UserService.isSupervisorAccessible();

export function useArrangement() {
  const dealerId = UserService.dealer_id!;
  const whose = whoseIs(dealerId);
  if (arrangement.whose !== whose) arrangement.open(whose);
  const { settings } = arrangement;

  const isReady = ref(arrangement.isRead || !isStored());
  if (!isReady.value) {
    const reading = read(dealerId).catch(log.debug); // nothing is stored then, and the next visit tries again
    void Promise.race([reading, promiseTimeout(LONGEST_WAIT)]).then(() => (isReady.value = true));
  }
  watch(settings, () => {
    if (!arrangement.isRead || !isEdited(settings)) return;
    // What was not stored is sent with the next change.
    inTurn(`dashboard of ${whose}`, () => write(dealerId, whose, settings)).catch(log.debug);
  });
  return { arrangement, settings, isReady };
}
