/*
 * Decides from what is known of a panel whether it can run tests, be updated remotely, and be
 * programmed fast or in full. `canRunTests` goes by the model, the two `supports` functions start
 * from the family, and `programmingOf` reads the programming type. None of them needs another to
 * be called first, and a panel left out can do nothing.
 */
import { REMOTE_UPDATE_VERSIONS, PANEL_TEST_VERSIONS } from '@/common/config/firmware-gates';

/** What the gates read of a panel. */
export interface PanelEntry {
  readonly id?: number | null;
  readonly hardware_model?: string | null;
  readonly hardware_family?: string | null;
  readonly software_version?: string | null;
  readonly software_date?: string | null;
  readonly serial_number?: string | null;
  readonly programming_type?: string | null;
  readonly comm_type?: string | null;
}

export const ZN_MODELS = [
  'SkyvaneV',
  'Twinvane',
  'MicroSkyvane',
  'NetvaneV',
  'NetvaneQ',
  'ZNL',
  'ZNLN',
  'ZNLW',
  'ZNLP',
  'ZN20',
  'ZN40',
] as const;
export const ZQ_MODELS = ['ZQ180', 'ZQ380', 'ZQ580'] as const;
const SMALL_MODELS_WITH_TESTS = ['ZNLP', 'ZN20', 'ZN40'];

const isOneOf = (list: readonly string[], model?: string | null) => list.includes(model ?? '');

export function canRunTests(panel?: PanelEntry): boolean {
  if (isOneOf(SMALL_MODELS_WITH_TESTS, panel?.hardware_model)) return true;
  const version = Number(panel?.software_version ?? NaN);
  // Two ranges count: 182 to 599, and 682 upwards. So 599 passes, while 600 to 681 do not. A
  // missing version is NaN and fails both.
  return isOneOf(ZQ_MODELS, panel?.hardware_model) && ((version >= 182 && version <= 599) || version >= 682);
}

/** Month-day-year, comparable. */
const dateOf = (code = '') => code.replace(/^(\d\d)-(\d\d)-(\d\d)$/, '$3-$1-$2');
/**
 * The whole text must be hexadecimal, as `parseInt` alone would read 12xy as 18. NaN makes each
 * comparison of serial numbers in `supportsUpdate` false.
 */
const serialOf = (text?: string | null) => (/^[\da-f]+$/i.test(text ?? '') ? parseInt(text as string, 16) : NaN);

/** The firmware can be updated from afar. */
export function supportsUpdate(panel?: PanelEntry): boolean {
  const { hardware_model, hardware_family, serial_number } = panel ?? {};
  const version = panel?.software_version ?? '';
  const date = dateOf(panel?.software_date ?? '');
  const gate = REMOTE_UPDATE_VERSIONS;
  if (hardware_family === 'ZQ580')
    return version > gate.ZQ_MIN_VERSION || (version === gate.ZQ_MIN_VERSION && date > dateOf(gate.ZQ_MIN_DATECODE));
  if (hardware_family !== 'ZN20') return false;
  // ZNLP has to come before ZNL, as it contains that text. Otherwise a ZNLP would be found as ZNL
  // and refused. ZNLN and ZNLW do end up as ZNL.
  const kind = ['ZNLP', 'NetvaneV', 'NetvaneQ', 'ZNL'].find((part) => hardware_model?.includes(part));
  if (kind) return kind !== 'ZNL';
  const serial = serialOf(serial_number);
  const first = serialOf(gate.ZN_MIN_SERIAL);
  return (
    (version > gate.ZN_MIN_VERSION && serial > first) ||
    (version === gate.ZN_MIN_VERSION && date >= dateOf(gate.ZN_MIN_DATECODE) && serial >= first) ||
    version >= gate.ZN_INT_VERSION
  );
}

export function supportsPanelTests({ hardware_family, software_version }: PanelEntry = {}): boolean {
  const version = software_version ?? '';
  if (hardware_family === 'ZN20') return version >= PANEL_TEST_VERSIONS.ZN_MIN_VERSION;
  return hardware_family === 'ZQ580' && version >= PANEL_TEST_VERSIONS.ZQ_MIN_VERSION;
}

/**
 * Callers get these very objects, so changing a result would change it for every later call.
 */
const [NEITHER, FAST, FULL, BOTH] = [
  { fast: false, full: false },
  { fast: true, full: false },
  { fast: false, full: true },
  { fast: true, full: true },
];

/** Which ways of programming a panel knows. */
export function programmingOf({ programming_type, comm_type }: PanelEntry = {}): { fast: boolean; full: boolean } {
  // The type decides alone, except that MicroSkyvane and NetvaneV also need a suitable
  // `comm_type`. A type that is not listed, such as ZNLN, can do neither.
  switch (programming_type) {
    case 'ZN20':
    case 'ZN40':
    case 'ZQ180':
    case 'ZQ380':
    case 'ZQ580':
      return FULL;
    case 'MicroSkyvane':
      return comm_type === 'cell' ? FAST : NEITHER;
    case 'NetvaneV':
      return comm_type === 'network' || comm_type === 'persistent' ? BOTH : NEITHER;
    case 'ZNL':
    case 'NetvaneQ':
      return FAST;
    case 'SkyvaneV':
    case 'Twinvane':
    case 'ZNLP':
      return BOTH;
    default:
      return NEITHER;
  }
}
