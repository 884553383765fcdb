import { secretSetting } from './environment';

/** The temporary login to a customer's end-user app. */
export const TEMP_DEALER_APP_USER = {
  BUTTON_LABEL: 'Login as Customer',
  DEFAULT_HOURS_TO_LIVE: 1,
} as const;

/** How the audit log names changes by the maker's staff and by automatic programming. */
export const KVR_EMPLOYEE_PROPERTIES = {
  TECH_SUPPORT_EMAIL: secretSetting('TECH_SUPPORT_EMAIL', 'support@example.org'),
  AUDIT_DISPLAY_ROLE: 'KVR Employee',
  CACHE_SYNC_DISPLAY_NAME: 'Auto Programming Sync',
  PROG_ARCHIVE_DISP_NAME: 'Backups',
  AUTOMATIC_PROGRAMMING: 'Automatic Programming',
  /** The account under which automatic programming signs in. */
  AUTOMATIC_PROGRAMMING_EMAIL: secretSetting('AUTOMATIC_PROGRAMMING_EMAIL', 'automatic.programming@example.org'),
} as const;

/** The account of the cloud's own jobs. Its changes are hidden from dealers. */
export const auditHiddenAccountEmail = secretSetting('auditHiddenAccountEmail', 'jobs@example.org');

/** The e-mail campaigns of a dealer, by the number that the cloud knows them by. */
export const CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE = {
  Automation: 0,
  AppUserActivity: 1,
  VideoDoorbell: 2,
  VideoCameras: 3,
  UserCodeManagment: 4,
  SensorActivity: 5,
  VideoVerification: 6,
} as const;

/** The time in milliseconds until a save has reached every copy of the cloud's data. */
export const TIMEOUTS = { REDUNDANCY: 1000 } as const;

/** The number of days for which a system takes part in the competitor-upgrade programme. */
export const DAYS_FOR_COMP_PROGRAMING = { NUM: 30 } as const;
