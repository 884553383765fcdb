import { hasStatus } from '@/common/api/http';
import type { UserSettings } from '@/common/api/roles';
import { saveEdits } from '@/common/api/save-edits';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { editsOf, isEdited, lastRead, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { UserSettingsService } from '@/common/session/user-settings-service';
import type { Order } from '@/common/widgets/table/columns';
import { promiseTimeout } from '@vueuse/core';
import { ref, watch } from 'vue';

const APP = 'Tradewell';
/** Longer nobody waits for how the page was arranged. */
const PATIENCE = 1000;
export const FIRST_ORDER: Order = 'customer';

const defaults = () => copy(UserSettingsService.getUserSettingsDefaults());

/** How this person has arranged the page for this dealer. It is read once, and stays for the next visit. */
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

/** Nothing, where none are stored yet. */
async function stored(dealerId: number): Promise<UserSettings | undefined> {
  try {
    const settings = await UserSettingsService.getUserSettings(dealerId, APP);
    return settings?.hasUserSettings ? settings : undefined;
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return undefined;
  }
}

/** What was changed before the answer came stays. */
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

/** Stores what was changed here. The other tabs of the same person keep theirs, and this one does not change with them. */
async function write(dealerId: number, whose: string, settings: UserSettings): Promise<void> {
  if (whoseIs(dealerId) !== whose || !isEdited(settings)) return;
  const sent = copy(settings);
  const edited = copy(settings);
  noteRead(edited, lastRead(settings) as UserSettings);
  await saveEdits(edited, {
    read: async () => ({ ...defaults(), ...(await stored(dealerId)) }),
    write: async (next) => UserSettingsService.updateUserSettings(dealerId, APP, next),
  });
  noteRead(settings, sent);
}
/** One after the other: each reads what the one before has stored. */
let writing = Promise.resolve();

/** The maker's staff and parent dealers look into many dealers' pages: theirs is always arranged the same at first. */
const isKept = () => !UserService.isParentDealerLogin() && !UserService.isSupervisorAccessible();

export function useArrangement() {
  const dealerId = UserService.dealer_id!;
  const whose = whoseIs(dealerId);
  if (arrangement.whose !== whose) arrangement.open(whose);
  const { settings } = arrangement;

  const isReady = ref(arrangement.isRead || !isKept());
  if (!isReady.value) {
    const reading = read(dealerId).catch(log.debug); // nothing is written then, and the next visit asks again
    void Promise.race([reading, promiseTimeout(PATIENCE)]).then(() => (isReady.value = true));
  }
  watch(settings, () => {
    if (!arrangement.isRead || !isEdited(settings)) return;
    writing = writing.then(() => write(dealerId, whose, settings)).catch(log.debug);
  });
  return { arrangement, settings, isReady };
}
