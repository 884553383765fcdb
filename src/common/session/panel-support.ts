/*
 * Answers what a panel's hardware and firmware allow: system tests, remote updates, and fast or
 * full programming. For updates and panel tests, the model helpers sort a panel into large or
 * small, and its version is then held against the configured minimums. `firstWithTests` picks the
 * minimum for both test checks. Programming goes by type and connection instead, whatever the
 * version.
 */
import { REMOTE_UPDATE_VERSIONS, PANEL_TEST_VERSIONS } from '@/common/config/first-versions';
import {
  type ByModel,
  hasFastProgramming,
  isAlwaysUpdatable,
  isLargePanel,
  isPanelFullyDefined,
  isSmallPanel,
  isZNFamily,
  isZNL,
  isZQ580Family,
} from '@/common/config/panel-models';

/** The fields of a panel that these functions need. */
export interface PanelFacts {
  readonly id?: number | null;
  readonly hardware_model?: string | null;
  readonly hardware_family?: string | null;
  readonly software_version?: string | null;
  readonly software_date?: string | null;
  readonly serial_number?: string | null;
  readonly programming_type?: string | null;
  readonly comm_type?: string | null;
}

/** The lowest firmware with system tests. That of international panels begins at 600. */
export function firstWithTests(isLarge: boolean, version?: string | number | null): string {
  const { ZN_MIN_VERSION, ZQ_MIN_VERSION, ZQ_INT_MIN_VERSION } = PANEL_TEST_VERSIONS;
  if (!isLarge) return ZN_MIN_VERSION;
  // 182 is held against `ZQ_MIN_VERSION`, 602 against `ZQ_INT_MIN_VERSION`. An undefined version
  // becomes NaN and gets the second, but no `>=` accepts it afterwards.
  return Number(version) < 600 ? ZQ_MIN_VERSION : ZQ_INT_MIN_VERSION;
}
export function hasSystemTests({ hardware_model, software_version }: PanelFacts = {}): boolean {
  if (isZNFamily(hardware_model)) return true;
  return isZQ580Family(hardware_model) && Number(software_version) >= Number(firstWithTests(true, software_version));
}

/** Turns a month-day-year text into one that can be compared. */
const dateOf = (code = '') => code.replace(/^(\d\d)-(\d\d)-(\d\d)$/, '$3-$1-$2');
const serialOf = (text?: string | null) => (/^[\da-f]+$/i.test(text ?? '') ? parseInt(text as string, 16) : NaN);

/** Whether the firmware can be updated remotely. */
export function supportsUpdate(panel?: PanelFacts): boolean {
  const { hardware_model, serial_number } = panel ?? {};
  // `Number(null)` would be 0. NaN makes each comparison below false, so a panel with an unknown
  // version is updatable only if `isAlwaysUpdatable` says so.
  const version = Number(panel?.software_version ?? NaN);
  const date = dateOf(panel?.software_date ?? '');
  const { ZQ_MIN_VERSION, ZQ_MIN_DATECODE, ZN_MIN_VERSION, ZN_MIN_DATECODE, ZN_MIN_SERIAL, ZN_INT_VERSION } =
    REMOTE_UPDATE_VERSIONS;
  // As texts, 99 would come after 124, so versions are compared as numbers.
  const [firstZQ, firstZN] = [Number(ZQ_MIN_VERSION), Number(ZN_MIN_VERSION)];
  if (isLargePanel(panel)) return version > firstZQ || (version === firstZQ && date > dateOf(ZQ_MIN_DATECODE));
  if (!isSmallPanel(panel)) return false;
  if (isAlwaysUpdatable(hardware_model)) return true;
  if (isZNL(hardware_model)) return false;
  const serial = serialOf(serial_number);
  const first = serialOf(ZN_MIN_SERIAL);
  // At the minimum version both the date and the serial number count. From `ZN_INT_VERSION` on
  // neither does, so a panel with an unreadable serial number, which is NaN, passes only there.
  return (
    (version > firstZN && serial > first) ||
    (version === firstZN && date >= dateOf(ZN_MIN_DATECODE) && serial >= first) ||
    version >= Number(ZN_INT_VERSION)
  );
}

export function supportsPanelTests(panel?: PanelFacts): boolean {
  const isLarge = isLargePanel(panel);
  const version = panel?.software_version;
  return (isLarge || isSmallPanel(panel)) && Number(version) >= Number(firstWithTests(isLarge, version));
}

/** Models that can be programmed only over certain connections. */
const CONNECTIONS: Readonly<Record<string, readonly string[]>> = {
  MicroSkyvane: ['cell'],
  NetvaneV: ['network', 'persistent'],
} satisfies ByModel<readonly string[]>;

/** Which ways of programming a panel knows. */
export function programmingOf({ programming_type: type, comm_type }: PanelFacts = {}) {
  // `?? true` applies only to types without a list, which any connection reaches. MicroSkyvane
  // over network gives false, and so neither way of programming. A missing `comm_type` does the
  // same for both listed types.
  const isReached = CONNECTIONS[type ?? '']?.includes(comm_type ?? '') ?? true;
  return { fast: isReached && hasFastProgramming(type), full: isReached && isPanelFullyDefined(type) };
}
