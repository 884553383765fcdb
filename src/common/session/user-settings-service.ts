import { type UserSettings, UserSettingsAPI } from '@/common/api/roles';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { inTurn } from '@/common/api/save-edits';
import { log } from '@/common/lib/log';
import { UserService } from './user-service';

const DEFAULTS: UserSettings = {
  showMap: false,
  mapFilters: {},
  searchFilter: '',
  allOthers: false,
  lightStyle: true,
  numOfRecords: true,
  pagination: { itemsPerPage: '10', currentPage: 1 },
  tableColumns: {
    no_addrs_data: false,
    acct_num: true,
    cust_name: true,
    sys_name: true,
    sys_type: true,
    sys_ver: true,
    sof_date: false,
    con_type: true,
    carrier: false,
    app: false,
    net_add: false,
    last_con: false,
    arm_type: false,
    ser_num: false,
    cell_num: false,
    cust_acc: false,
  },
  hasUserSettings: true,
};

/** The settings are stored for each dealer, application and person. */
const keyOf = (dealer_id: Id, app_type: string) => ({
  dealer_id,
  app_type,
  person_id: UserService.user?.person_id,
});
/** The settings that were read. Only these are saved, as others may exist although they could not be read. */
const known = new Set<string>();

/** A call waits for the one before, so that they arrive in order. */
const ordered = <T>(call: () => Promise<T>) => inTurn('user settings', call);

/** A user's own settings on the site. Stored in the cloud, so they apply in every browser. */
export const UserSettingsService = {
  async getUserSettings(dealerId: Id, appType: string): Promise<UserSettings> {
    const key = keyOf(dealerId, appType);
    const name = JSON.stringify(key);
    try {
      const settings = await ordered(() => UserSettingsAPI.getUserSettings(key));
      known.add(name);
      return settings;
    } catch (failure) {
      if (hasStatus(failure, 404)) known.add(name);
      else known.delete(name);
      throw failure;
    }
  },

  /** Always the same record: copy it before changing anything. */
  getUserSettingsDefaults: (): UserSettings => DEFAULTS,

  setDefaults(dealerId: Id, appType: string): void {
    UserSettingsService.updateUserSettings(dealerId, appType, DEFAULTS).catch(log.debug);
  },

  async updateUserSettings(dealerId: Id, appType: string, patchBody: UserSettings): Promise<void> {
    const key = keyOf(dealerId, appType);
    if (!known.has(JSON.stringify(key))) return;
    await ordered(() => UserSettingsAPI.updateUserSettings(patchBody, key));
  },
};
