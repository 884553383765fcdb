/*
 * Lists hand-picked demo systems as compact rows, without any logic of its own. A row gives the
 * common facts by position, and an optional last element holds what departs from the general rule.
 * Firmware and services are written in the short forms that buildOf and servicesOf read, such as
 * "214A" and "S c z".
 */
import type { PanelEntry, ServicesManager } from '@/common/api/systems';
import { MODEM_FIRMWARE } from './firmware';
import type { PanelState } from './systems';

/** How a system of the demo world differs from the general rule. */
export interface Special {
  /** How its panel arms. */
  readonly arming?: string;
  /** How many days before the start it was created. */
  readonly age?: number;
  /** The network of its SIM. */
  readonly sim?: 'V' | 'A';
  /**
   * Names just the fields that differ. Null counts as a value: the Reception panel has its serial
   * number set to null, which is not the same as leaving the field out.
   */
  readonly panel?: Partial<PanelEntry>;
  /**
   * Meant for fields beyond the package letters. The rows use it for flags that no package
   * switches on, such as sensor_activity_enabled for system 5013.
   */
  readonly services?: Partial<ServicesManager>;
  /**
   * Null says that the system has no position, as for Smith Ranch, while leaving it out names no
   * exception. The two O'Neil systems lie only 0.0003 degrees apart in each direction.
   */
  readonly position?: { readonly latitude: number; readonly longitude: number } | null;
}

/**
 * The order of the elements carries the meaning. The compiler can't notice a swapped id and
 * customer, as both are numbers, or a swapped name, model and firmware, as these are plain
 * strings. The notes and photos refer to systems 5001, 5013 and 5022 by id, so renumbering those
 * rows would detach them.
 */
type Row = readonly [
  id: number,
  customer: number,
  name: string,
  model: string,
  firmware: string,
  connection: PanelEntry['comm_type'],
  state: PanelState,
  services: string,
  special?: Special,
];

/**
 * Used for system 5023, whose letters "S c" include no camera package, so these fields are its
 * only video settings. The doorbell total is a count that goes with the doorbell flag.
 */
const EVERY_VENDOR = {
  hikvision_doorbell_enabled: true,
  doorbell_total: 3,
  ring_enabled: true,
  standard_hikvision_nvr_enabled: true,
  open_eye_enabled: true,
  eagle_eye_enabled: true,
  dw_spectrum_enabled: true,
};

/** The systems that each show something special. `services.ts` explains the letters for their services. */
export const SHOWCASE: readonly Row[] = [
  [5001, 2001, 'Main Lodge', 'ZQ580', '212', 'persistent_w_cell_backup', 'online', 'S c d r v8'],
  [5002, 2001, 'Conference Centre', 'ZQ580', '693', 'persistent', 'online', 'S v16'],
  [5003, 2001, 'Staff House', 'ZQ380', '171', 'network', 'online', 'A'],
  [5004, 2001, 'Boiler House', 'ZQ180', '108', 'network', 'online', ''],
  [5005, 2001, 'Kitchen', 'ZQ580', '182', 'cell', 'offline', 'S c', { sim: 'A' }],
  [5006, 2001, 'Cabin 1', 'ZN40', '194', 'persistent', 'online', 'S z', { arming: 'HSA' }],
  [
    5007,
    2001,
    'Cabin 2',
    'ZN20',
    '193',
    'persistent_w_cell_backup',
    'online',
    'S',
    { panel: { cell_modem_firmware: '30.00.002-B028' } },
  ],
  [5008, 2001, 'Cabin 3', 'ZNLP', '171', 'cell', 'online', 'A', { arming: 'HA' }],
  [5009, 2001, 'Boat House', 'SkyvaneV', '202', 'cell', 'online', '', { arming: 'HA' }],
  [5010, 2001, 'Pool', 'Twinvane', '600', 'persistent_w_cell_backup', 'online', 'A'],
  [5011, 2001, 'Tennis Court', 'NetvaneQ', '212', 'network', 'online', 'S z'],
  [5012, 2001, 'Gate House', 'Video Only', '', null, 'online', 'S v8'],
  [
    5013,
    2002,
    "O'Neil Home",
    'ZN40',
    '212',
    'persistent',
    'online',
    'S c z',
    {
      arming: 'AP',
      position: { latitude: 45.5161, longitude: -122.6842 },
      services: { sensor_activity_enabled: true },
    },
  ],
  [
    5014,
    2002,
    "O'Neil Garage",
    'ZNLP',
    '182',
    'cell',
    'new',
    'S',
    { position: { latitude: 45.5164, longitude: -122.6839 } },
  ],
  [5015, 2003, 'Smith Home', 'ZN20', '123', 'cell', 'online', '', { sim: 'A' }],
  [
    5016,
    2004,
    'Smith Ranch',
    'ZNLP',
    '183',
    'cell',
    'online',
    'A',
    { sim: 'A', panel: { hardware_model_name: 'ZNLtouch', cell_modem_firmware: MODEM_FIRMWARE }, position: null },
  ],
  [5017, 2005, 'Taller <i>Norte</i>', 'ZQ580', '702', 'cell', 'online', 'S', { panel: { country_code: '52' } }],
  [5018, 2006, 'Reception', 'ZN40', '212', 'persistent', 'pre-programmed', 'S', { panel: { serial_number: null } }],
  [
    5019,
    2006,
    'Pharmacy',
    'SkyvaneV',
    '212',
    'cell',
    'new',
    '',
    { age: 20, services: { competitor_upgrade_program: true } },
  ],
  [5020, 2006, 'Laboratory', 'ZQ580', '212', 'network', 'silent', 'S d'],
  [5021, 2006, 'X-Ray', 'ZQ520', '', 'network', 'online', 'S'],
  [
    5022,
    2008,
    'Showroom',
    'ZQ380',
    '212',
    'network',
    'online',
    'S v12',
    { arming: 'HSAWG', services: { video_verification_enabled: true } },
  ],
  [5023, 2009, 'Gallery', 'ZQ580', '214A', 'persistent', 'online', 'S c', { services: EVERY_VENDOR }],
  [5024, 2011, 'Webster Home', 'MicroSkyvane', '172', 'cell', 'online', 'A', { age: 0 }],
];
