/*
 * Describes how a panel reports to its receivers, reaches the network and sends messages. Each
 * description takes a kind of panel and returns the fields it has, or undefined where the concept
 * doesn't exist. The ZQ family keeps a list of paths, and the other families one communication
 * record, so a kind gets one of the two and not both. Within a record, the chosen communication
 * type decides which fields are hidden and, for some, their default.
 */
import type { Describe } from '../concept';
import {
  address,
  as,
  choice,
  defaultBy,
  disable,
  each,
  type Fields,
  flag,
  group,
  hide,
  is,
  isNot,
  itemNumber,
  number,
  phone,
  port,
  text,
  time,
  type Values,
  when,
  within,
} from '../fields';
import type { Kind } from '../models';

/**
 * These codes are the stored values of `com_type`. The rules below compare against them, so they
 * have to match the choices in `WAYS`.
 */
const CELL = '6';
const NETWORK = '7';
const WIFI = '1';
const WAYS: Values = { Cell: CELL, Network: NETWORK, Wifi: WIFI, 'Contact ID': '5', 'Digital Dialer': '8' };
/**
 * The result keeps the order of `WAYS`, not of the arguments. That matters because the first
 * remaining way becomes the default: `only(NETWORK, CELL)` would still begin with Cell.
 */
const only = (...codes: string[]): Values =>
  Object.fromEntries(Object.entries(WAYS).filter(([, code]) => codes.includes(String(code))));

/**
 * The ways a model can use. Models not named here get cell and Wi-Fi.
 */
const waysOf = ({ model }: Kind): Values => {
  if (model === 'ZN40' || model === 'ZN20') return WAYS;
  if (model === 'Twinvane') return only(CELL, NETWORK, WIFI);
  if (model === 'NetvaneQ') return only(CELL, NETWORK);
  if (model === 'NetvaneV') return only(NETWORK);
  if (model === 'SkyvaneV' || model === 'MicroSkyvane') return only(CELL);
  return only(CELL, WIFI);
};

/**
 * Names by which callers of `typeFor` ask for a way, with the same codes as in `WAYS`.
 */
const CODES = { CELL, NET: NETWORK, WIFI, CID: '5', DD: '8' } as const;

/** The communication type of a small panel for this way to the receiver. Panels without a network socket use Wi-Fi. */
export function typeFor(kind: Kind, way: keyof typeof CODES): string | undefined {
  const codes = Object.values(waysOf(kind));
  // The wanted code is tried first, and for NET then Wi-Fi. A model with cell and Wi-Fi gives "1"
  // for NET; a MicroSkyvane, which has cell alone, gives undefined.
  return [CODES[way], ...(way === 'NET' ? [WIFI] : [])].find((code) => codes.includes(code));
}

const accountNumber = () => text('Account Number', 5, as('ACCOUNT_NUMBER', '1-65535'));
/**
 * Minutes are stored with three digits, so defaults are passed already padded, such as "000".
 */
const minutes = (name: string, pattern: 'CHECKIN_TIME' | 'FAIL_TIME', Default_Value: string) =>
  number(name, { ZEROPAD: 3, ...as(pattern, '0 and 3-240'), Default_Value });
const testDays = (name: string) => number(name, { ZEROPAD: 2, ...as('TEST_DAYS', '0-60'), Default_Value: '01' });

/**
 * Phone numbers appear for the two models that `waysOf` lets report by Contact ID or Digital
 * Dialer. The second receiver belongs to the ZN family alone.
 */
const receivers = (kind: Kind): Fields => {
  const dials = kind.is('ZN40', 'ZN20');
  return {
    ...group('Receiver 1', {
      alarms1: flag('Alarm Reports', 'Y'),
      supv_trbl1: flag('Supervisory / Trouble', 'Y'),
      o_c_user1: flag('O/C', 'Y'),
      test_timr1: flag('Test', 'Y'),
      rec_ip: address('First Receiver IP'),
      rec_port: port('First Receiver Port', '03000'),
      rec2_ip: address('Second Receiver IP'),
      rec2_port: port('Second Receiver Port', '03000'),
      ...when(dials, { rec1_pri: phone('First Phone Number'), rec1_sec: phone('Second Phone Number') }),
    }),
    ...when(
      kind.family === 'ZN',
      group('Receiver 2', {
        rec2_bkup: flag('Receiver 2 Backup'),
        ...each(
          { alarms2: flag('Alarm Reports'), supv_trbl2: flag('Supervisory / Trouble'), o_c_user2: flag('O/C') },
          hide(is('rec2_bkup', 'Y')),
        ),
        test_timr2: flag('Test'),
        r2_pri_ip: address('Primary IP'),
        r2_pri_prt: port('Primary Port', '03000'),
        r2_back_ip: address('Secondary IP'),
        r2_bck_prt: port('Secondary Port', '03000'),
        ...when(
          dials,
          each(
            { rec2_pri: phone('First Phone Number'), rec2_sec: phone('Second Phone Number') },
            hide(is('com_type', CELL)),
          ),
        ),
      }),
    ),
  };
};

export const communication: Describe = (kind) => {
  // This family is described by `communication_paths` instead.
  if (kind.family === 'ZQ') return undefined;
  const ways = waysOf(kind);
  // The default type is the first way of the model: Network for a NetvaneV, Cell for the others
  // that reach this line.
  const way = String(Object.values(ways)[0]);
  // "5" and "8" are the telephone ways, for which check-in and fail times are hidden.
  const byPhone = hide(is('com_type', '5', '8'));
  // The default of a time follows the chosen type: "000" by cell, the given value by network or
  // Wi-Fi.
  const byWay = (network: string) => defaultBy('com_type', { [CELL]: '000', [NETWORK]: network, [WIFI]: network });
  // The default before a type is chosen. It has to agree with `byWay` for the model's first way: a
  // ZN40 begins with cell, so its check-in time is "000", while a NetvaneV begins with "200".
  const begins = (network: string) => (way === CELL ? '000' : network);
  return {
    order: 10,
    full: true,
    fields: {
      acct_num: accountNumber(),
      com_type: choice('Communication Type', ways, way),
      ...when(!kind.is('SkyvaneV', 'NetvaneV', 'MicroSkyvane'), {
        back_cell: flag('Backup Cell', 'N', hide(is('com_type', CELL))),
      }),
      trans_dly: number('Transmission Delay', {
        ZEROPAD: 2,
        ...as('TRANS_DELAY', '0 and 15-45'),
        Default_Value: '30',
      }),
      net_trbl: flag('Send Comm Trouble', 'Y'),
      a_recl_tm: time('Test Time'),
      ...when(
        !kind.is('NetvaneV', 'NetvaneQ'),
        each({ ctest_days: testDays('Cell Test Days') }, hide(isNot('com_type', CELL), isNot('back_cell', 'Y'))),
      ),
      ...when(
        !kind.is('SkyvaneV', 'MicroSkyvane', 'NetvaneQ'),
        each({ ntest_days: testDays('Net Test Days') }, hide(is('com_type', '5', CELL, '8'))),
      ),
      ...when(!kind.is('NetvaneQ', 'MicroSkyvane'), {
        ...each({ chkin_min: minutes('Checkin Minutes', 'CHECKIN_TIME', begins('200')) }, byPhone, byWay('200')),
        ...each({ fail_time: minutes('Fail Time', 'FAIL_TIME', begins('240')) }, byPhone, byWay('240')),
      }),
      ...when(
        kind.model === 'Twinvane',
        each(
          {
            bckp_chkin: minutes('Backup Check-in Minutes', 'CHECKIN_TIME', '000'),
            bckp_fail: minutes('Backup Fail Time', 'FAIL_TIME', '000'),
          },
          hide(isNot('back_cell', 'Y')),
          hide(isNot('com_type', NETWORK, WIFI)),
        ),
      ),
      ...receivers(kind),
    },
  };
};

/**
 * A list of up to eight paths. Here the type is stored as a letter in `comm_type`, unlike the
 * digits of `com_type`, so the conditions of the two concepts can't be exchanged.
 */
export const communication_paths: Describe = (kind) => {
  if (kind.family !== 'ZQ') return undefined;
  const byPhone = hide(is('comm_type', 'D', 'C'));
  // Compares with the two-digit form of the number; "1" would not match. The fields that use it
  // are hidden on the first path.
  const first = hide(is('number', '01'));
  return {
    order: 10,
    full: true,
    list: true,
    fields: {
      ...group('Path', {
        number: itemNumber('1-8', 2),
        path_type: choice('Path Type', { Primary: 'P', Backup: 'B' }, 'B'),
        comm_type: choice('Comm Type', { NET: 'N', WIFI: 'W', CELL: 'L', DD: 'D', CID: 'C', None: '' }, 'D'),
      }),
      // The editor has its own inputs for these fields.
      acct_num: accountNumber(),
      trn_delay: number('Transmit Delay', { MAXLENGTH: 2, ...as('TRANS_DELAY', '0 and 15-45'), Default_Value: '30' }),
      encryption: flag('Encryption'),
      encrscheme: choice('Encryption Scheme', { '128 bit': '1', '256 bit': '2' }, '1'),
      ...group('Path', {
        ...each({ rec_ip: address('Receiver IP'), rec_port: port('Receiver Port', '03000') }, byPhone),
        rec_phone: phone('Phone Number', hide(isNot('comm_type', 'D', 'C'))),
        test_time: time('Test Time'),
        test_days: testDays('Test Days'),
      }),
      ...group('Advanced', {
        ipv6: flag('Use IPv6', 'N', hide(isNot('comm_type', 'N'))),
        ...each(
          {
            ext_chkin: minutes('Check-in Minutes', 'CHECKIN_TIME', '200'),
            fail_time: minutes('Fail Time', 'FAIL_TIME', '240'),
          },
          byPhone,
        ),
        dup_alarms: flag('Duplicate Alarms', 'N', first),
        fail_freq: number('Fail Test Frequency', { MAXLENGTH: 2, ...within('0-24'), Default_Value: '0' }, first),
      }),
    },
  };
};

export const network_options: Describe = (kind) => {
  // These two models report by cell alone.
  if (kind.is('SkyvaneV', 'MicroSkyvane')) return undefined;
  // The four addresses are disabled while DHCP is on. The ZQ family also stores a passphrase that
  // has no field here, so `check` accepts its text without a format test and doesn't trim it.
  return {
    order: 20,
    full: true,
    fields: {
      dhcp: flag('DHCP', 'Y'),
      ...each(
        {
          local_ip: address('Local IP'),
          gateway: address('Gateway'),
          netmask: address('Subnet Mask'),
          dns_server: address('DNS Server'),
        },
        disable(is('dhcp', 'Y')),
      ),
      prog_port: port('Programming Port', '03001'),
    },
    initial: kind.family === 'ZQ' ? { passphrase: '' } : {},
  };
};

/**
 * The length of the remote key depends on the family. `check` turns this key into upper case
 * before it is stored, but leaves the app key as typed.
 */
export const remote_options: Describe = (kind) => ({
  order: 30,
  full: true,
  fields: {
    crypt_key: text('Remote Key', kind.family === 'ZQ' ? 16 : 8),
    app_key: text('App Key', 16, { Data_Type: 'Password' }),
  },
});

export const messaging_setup: Describe = (kind) => {
  // Communicators and panels of version 101 have no messaging, so there is no record to read or
  // write for them.
  if (kind.family === 'Com' || kind.version === 101) return undefined;
  const destination = (place: number) => text(`Destination ${place}`, 64, { Data_Type: 'email' });
  return {
    order: 60,
    full: true,
    fields: {
      msg_enable: flag('Send Messages'),
      ...each(
        {
          msg_dest_1: destination(1),
          msg_dest_2: destination(2),
          msg_dest_3: destination(3),
          msg_o_c: flag('Openings and Closings', 'Y'),
          msg_alarm: flag('Alarms', 'Y'),
        },
        hide(isNot('msg_enable', 'Y')),
      ),
    },
  };
};
