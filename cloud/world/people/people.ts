/*
 * Builds the logins and the persons behind them. A person can have several logins, such as one at
 * a dealer and one at a customer, tied together by `person_id`. Short rows, fixed or generated,
 * become full logins in `logins`, which reads the customers to add their app users. `persons` then
 * derives one record for each person from the logins, so a new login brings its person with it.
 */
import type { Person, UserRecord } from '@/common/api/people';
import { addressOf, drawing, files } from '../../core/files';
import { hashPassword } from '../../access/passwords';
import { Table, type World } from '../../core/world';
import { customers } from './customers';
import { nameOf } from './names';

/** One login of a person. The rights of app users are in `permissions.ts`. */
export type Login = Omit<UserRecord, 'user_permissions'>;

export interface Owner extends Person {
  /** Hashed. It is the same for all logins of the person. */
  password: string;
}

/**
 * `owner` is the id of the dealer or customer that the login belongs to, depending on `type`.
 * `more` replaces any default that `logins` sets, including `person_id`.
 */
type Row = readonly [
  id: number,
  email: string,
  first: string,
  last: string,
  type: Login['accessible_type'],
  owner: number,
  role: string | null,
  more?: Partial<Login>,
];

/**
 * A row with its own `person_id` is a further login of somebody listed above it: 41202 and 41203
 * belong to the person of 41201, and 41213 to that of 41013. Keep the main login first, as
 * `persons` takes the name and email from the first one it meets.
 */
const ROWS: readonly Row[] = [
  [41001, 'admin@example.com', 'Ada', 'Quinn', 'Dealer', 741, 'admin'],
  [41002, 'operator@example.com', 'Omar', 'Reyes', 'Dealer', 741, 'operator'],
  [41003, 'tech@example.com', 'Tess', 'Lindgren', 'Dealer', 741, 'technician'],
  [41004, 'van+3@example.com', 'Milo', 'Park', 'Dealer', 741, 'technician', { user_auth_id: 1101 }],
  [41005, 'print@example.com', 'Pia', 'Sand', 'Dealer', 741, 'technician', { user_auth_id: 1102 }],
  [41006, 'office@example.com', 'Olga', 'Hale', 'Dealer', 741, 'admin', { user_auth_id: 1103 }],
  [41007, 'soon@example.com', 'Sam', 'Oduya', 'Dealer', 741, 'admin', { user_auth_id: 1104 }],
  [41008, 'sales@example.com', 'Sal', 'Marsh', 'Dealer', 741, 'sales_person'],
  [41009, 'manager@example.com', 'Mia', 'Voss', 'Dealer', 741, 'sales_manager'],
  [41010, 'books@example.com', 'Bo', 'Lund', 'Dealer', 741, 'accountant'],
  [41011, 'verify@example.com', 'Vera', 'Cruz', 'Dealer', 741, 'video_verifier'],
  [41012, 'locked@example.com', 'Lou', 'Beck', 'Dealer', 741, 'technician'],
  [41013, 'two@example.com', 'Tom', 'Wolfe', 'Dealer', 741, 'operator'],
  [41014, 'both@example.com', 'Uma', 'Field', 'Dealer', 741, 'admin', { user_auth_id: 1106 }],
  [41021, 'parent@example.net', 'Pam', 'Dorn', 'Dealer', 241, 'admin'],
  [41031, 'kvr.admin@example.org', 'Kay', 'Adler', 'Supervisor', 1, 'admin'],
  [41032, 'kvr.tech@example.org', 'Kit', 'Moss', 'Supervisor', 1, 'technician'],
  [41033, 'kvr.support@example.org', 'Kim', 'Ross', 'Supervisor', 1, 'support'],
  [41100, 'admin@example.net', 'Hal', 'Brook', 'Dealer', 381, 'admin'],
  [41201, 'una@home.example.com', 'Una', "O'Neil", 'Customer', 2002, 'admin'],
  [41202, 'una@home.example.com', 'Una', "O'Neil", 'Customer', 2001, 'admin', { person_id: 31201, hidden: true }],
  [41203, 'una@home.example.com', 'Una', "O'Neil", 'Customer', 2004, null, { person_id: 31201, hidden: true }],
  [41204, 'lodge@home.example.com', 'Lodge', 'Desk', 'Customer', 2001, 'admin'],
  [41213, 'two@example.com', 'Tom', 'Wolfe', 'Customer', 2002, null, { person_id: 31013, hidden: true }],
];

/** The technicians of the second dealer. Together with its administrator they fill a page. */
const STAFF = Array.from({ length: 99 }, (_, index): Row => {
  // Ids run from 41101 to 41199, just below the customers' logins from 41201. A longer list would
  // collide with them.
  const number = String(index + 1).padStart(2, '0');
  return [41101 + index, `staff${number}@example.net`, ...nameOf(index), 'Dealer', 381, 'technician'];
});

/** App users who each rent a unit of City Storage. */
export const TENANTS = { first: 41231, count: 12, firstUnit: 6001 };

function tenants(world: World): Row[] {
  // Keyed by the tenant's number from 1, not by the index: number 1 is login 41231. Numbers 2 and
  // 3 last signed in on either side of a step from 29 to 30 days.
  const special: Readonly<Record<number, Partial<Login>>> = {
    1: { last_sign_in_at: null },
    2: { last_sign_in_at: world.daysAgo(29) },
    3: { last_sign_in_at: world.daysAgo(30) },
    4: { locked_at: world.daysAgo(1) },
    5: { role: 'admin' },
    6: { email: 'tenant06.with.the.longest.address.of.us.all@home.example.com' },
  };
  return Array.from({ length: TENANTS.count }, (_, index): Row => {
    const number = index + 1;
    const email = `tenant${String(number).padStart(2, '0')}@home.example.com`;
    return [TENANTS.first + index, email, ...nameOf(index), 'Customer', 2007, null, special[number]];
  });
}

const PORTRAIT = '/Uploads/Users/5b1f7c52-31003.jpg';

/** The dealers' people whose logins were deleted. Records of their work still name them. */
export const formerStaff = () => new Table<Login>(0, []);

export function logins(world: World): Table<Login> {
  // By default a login has a person of its own, 10,000 below its id: 41001 belongs to 31001.
  // `more` comes last so that it can override this.
  const login = ([id, email, first_name, last_name, accessible_type, accessible_id, role, more]: Row): Login => ({
    id,
    email,
    accessible_type,
    accessible_id,
    role,
    user_auth_id: null,
    person_id: id - 10_000,
    first_name,
    last_name,
    user_image_url: null,
    email_clips: false,
    hidden: false,
    locked_at: null,
    last_sign_in_at: world.daysAgo(1),
    ...more,
  });
  /** Every other generated customer has one app user with the same name. */
  const appUsers = world
    .of(customers)
    .filter(({ id }) => id > 2100 && id % 2)
    .map(({ id, name }): Row => {
      // A name of one word serves as both first and last name, as for customer 2501.
      const [first, last = first] = name.split(' ');
      // The ids are odd, so the remainder is 1 to 59 and never 0: customer 2101 signed in 1 day
      // ago, 2159 59 days ago.
      const last_sign_in_at = world.daysAgo(id % 60);
      return [40_000 + id, `u${id}@home.example.com`, first, last, 'Customer', id, 'admin', { last_sign_in_at }];
    });
  const table = new Table<Login>(41001, [...ROWS, ...STAFF, ...tenants(world), ...appUsers].map(login));
  Object.assign(table.get(41003)!, { user_image_url: addressOf(PORTRAIT) });
  // Stored under the same path that the login's image address is made from, so the two have to
  // change together.
  world.of(files).put(PORTRAIT, drawing('TL', 205, 400, 400));
  // Set here because `ROWS` is a constant without a world, and this time depends on one.
  Object.assign(table.get(41012)!, { locked_at: world.daysAgo(1) });
  return table;
}

/**
 * Hashed once when the module loads, and the result is shared by all persons, instead of hashing
 * again for each.
 */
const DEMO_PASSWORD = hashPassword('demo-pass-1');

export function persons(world: World): Table<Owner> {
  const table = new Table<Owner>(31001);
  // The first login of a person wins. Without this check a later login would replace the record
  // that is already there.
  for (const { person_id, first_name, last_name, email } of world.of(logins))
    if (!table.get(person_id))
      table.put({ id: person_id, first_name, last_name, email_address: email, password: DEMO_PASSWORD });
  return table;
}
