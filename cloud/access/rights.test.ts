/*
 * Checks for each right in the cloud's table that the cloud lets in nobody to whom the screens
 * would not offer it. For one name it compares the cloud's logins with those behind the front
 * end's role sets, then the custom role keys, and last the features, which `isShown` tries against
 * a made-up session.
 */
import { expect, test } from 'vitest';
import { RIGHTS as SHOWN, type Right as Shown, type RoleSet } from '@/common/session/rights';
import { type Condition, type Right, RIGHTS } from './rights';

const MAKER = ['Supervisor admin', 'Supervisor technician', 'Supervisor support'];
const STAFF = ['Dealer admin', 'Dealer operator', 'Dealer technician'];
const LOGINS: Record<RoleSet, readonly string[]> = {
  dealerAdmin: ['Dealer admin'],
  operator: ['Dealer operator'],
  technician: ['Dealer technician'],
  salesManager: ['Dealer sales_manager'],
  accountant: ['Dealer accountant'],
  dealerStaff: STAFF,
  makerAdmin: ['Supervisor admin'],
  techSupport: ['Supervisor technician'],
  customerSupport: ['Supervisor support'],
  makerStaff: MAKER,
  parentOnChild: STAFF,
};
/**
 * The last two logins are in no role set. Through them a cloud right without `who` fails here as
 * soon as the screens limit it to role sets.
 */
const EVERYBODY = [...new Set([...Object.values(LOGINS).flat(), 'Dealer sales_person', 'Dealer video_verifier'])];

/** Whether the screens show it to users who meet the cloud's condition, and whose dealer has only this feature. */
function isShown(name: Right, feature?: string): boolean {
  const { also }: Shown = SHOWN[name];
  const { people, dealers }: Condition = RIGHTS[name];
  const yes = () => true;
  const session = {
    activePanel: { hardware_model: name.includes('ZN') ? 'ZN40' : 'ZQ580', software_version: '212' },
    canProgramFast: true,
    canProgramFull: true,
    isBusy: false,
    email: people?.[0],
    dealer_id: dealers?.[0] ?? null,
    controlSystem: { services_manager: { store_user_codes: true } },
    hasFeature: (flag: string) => flag === feature,
    isAdmin: yes,
    isTechSupport: () => false,
    isAccountant: () => false,
    notParentDealerOnSelf: yes,
    notParentDealerNotOnSelf: yes,
    parentDealerOnChildAndCanViewInvoices: () => false,
    activePanelSupportsUpdate: yes,
  };
  return also?.(session) ?? true;
}

test.each(Object.keys(RIGHTS) as Right[])('the cloud asks for no less than the screens do: %s', (name) => {
  const shown: Shown = SHOWN[name];
  const { who = EVERYBODY, butNot, keys = [], flags }: Condition = RIGHTS[name];
  const allowed = shown.roles?.flatMap((set) => LOGINS[set]) ?? EVERYBODY;
  expect(who.filter((login) => login !== butNot && !allowed.includes(login))).toEqual([]);
  expect(keys).toEqual(expect.arrayContaining([...(shown.keys ?? [])]));
  // One of the cloud's flags is enough, so each must do alone: `canViewOrderDetails` is tried with
  // `company_store`, then with `sales_app_allowed`. Without flags there is one try, with all
  // features off.
  expect((flags ?? [undefined]).filter((flag) => !isShown(name, flag))).toEqual([]);
});
