/*
 * Manages dealers and their receivers. Creating and changing a dealer both go through `changed`,
 * which lays the sent fields over a copy, checks them and merges the nested lists. What a caller
 * may set depends on whether they are staff, and only staff can create a dealer. Receivers are
 * records of their own, tied to a dealer by `dealer_id`, and are separate from the receiver
 * configurations kept inside the dealer.
 */
import type { Dealer, DealerBody, Receiver, ReceiverConfiguration } from '@/common/api/dealers';
import type { Caller } from '../access/caller';
import { toDealer } from '../access/dealer-record';
import { notFound, refuse } from '../core/errors';
import {
  atMost,
  between,
  check,
  isDigits,
  isEmail,
  isIpAddress,
  oneOf,
  required,
  applyFields,
  applyList,
  unique,
} from '../core/records';
import { bodyOf, type Call, routeGroup, pageOf, sentOf } from '../access/service';
import type { World } from '../core/world';
import { beginnings, dealers, newDealer, receivers } from '../world/dealers/dealers';

const service = routeGroup();

/**
 * Clients change these lists through the matching `_attributes` fields, which go through
 * `applyList`. They are read-only as plain fields, so a list can't be replaced unchecked.
 */
const LISTS = ['receiver_configurations', 'master_identifiers', 'customer_app_details'] as const;
const READ_ONLY = ['parent_id', 'app_key', 'website_logo', 'allow_loftvane', ...LISTS] as const;
/** The fields that only the maker's staff can set. */
const STAFF_ONLY: readonly (keyof Dealer)[] = [
  'company_name',
  'dealer_code',
  'velsor_license',
  'cms_account_number',
  'allow_billing',
  'allow_micro_skyvane',
  'allow_pellmora',
  'allow_znl_upgrade_program',
  'company_store',
  'sales_app_allowed',
  'custom_app',
  'on_demand_allowed',
  'tech_locations',
  'use_custom_email_settings',
  'email_logo_url',
  'email_send_from',
];

/**
 * The ids of nested entries come from `world.serial()`, as these entries live inside the dealer
 * and not in a table that would number them.
 */
const newConfiguration = (world: World, dealer_id: number): ReceiverConfiguration => ({
  id: world.serial(),
  dealer_id,
  number: 0,
  alarm: false,
  supervisory_trouble: false,
  open_close: false,
  test_report: false,
  communication_trouble: false,
  test_days: 0,
  primary_ip: '0.0.0.0',
  primary_port: 0,
  secondary_ip: '',
  secondary_port: 0,
});

/** Returns the dealer with the sent fields, or refuses them if one is wrong. */
function changed(world: World, caller: Caller, old: Dealer, sent: DealerBody['dealer']): Dealer {
  const { id } = old;
  // Staff can set anything but the read-only fields. For other callers the staff fields are locked
  // as well.
  const dealer = applyFields({ ...old }, sent, caller.isStaff ? READ_ONLY : [...READ_ONLY, ...STAFF_ONLY]);
  // This flag has no value of its own. It follows `allow_pellmora`, which is why it is listed as
  // read-only.
  dealer.allow_loftvane = dealer.allow_pellmora;
  // Only staff can change the code and the license, so only they are held to the digits rule.
  // Another caller can still save a dealer whose stored code wouldn't pass.
  const digits = caller.isStaff ? [required, isDigits] : [];
  // The dealer's invoices are found by its code, so no other dealer may have it.
  const isTaken = (code: unknown) => world.of(dealers).find((one) => one.dealer_code === code && one.id !== id);
  check(dealer, {
    name: [required, atMost(255)],
    email: [isEmail],
    dealer_code: [...digits, unique(isTaken)],
    velsor_license: digits,
    video_verification_duration: [between(1, 60)],
    video_verification_strategy: [oneOf(null, 'video_verifier', 'master_identifier')],
  });
  dealer.receiver_configurations = applyList(
    old.receiver_configurations,
    sent.receiver_configurations_attributes,
    () => newConfiguration(world, id),
    ['dealer_id'],
  );
  // Port 0 is allowed here, as a new configuration starts with it. The receivers further down need
  // at least 1.
  const port = [between(0, 65_535)];
  const receiver = {
    primary_ip: [required, isIpAddress],
    primary_port: port,
    secondary_ip: [isIpAddress],
    secondary_port: port,
    test_days: [between(0, 60)],
  };
  // The last argument goes in front of the field names, so an error tells which list it comes
  // from.
  for (const one of dealer.receiver_configurations) check(one, receiver, 'receiver_configurations.');
  dealer.master_identifiers = applyList(
    old.master_identifiers,
    sent.master_identifiers_attributes,
    () => {
      // The token is made here and is locked below, so a client can neither choose nor change it.
      const authentication_token = crypto.randomUUID();
      return { id: world.serial(), dealer_id: id, name: '', active: true, primary: false, authentication_token };
    },
    ['dealer_id', 'authentication_token'],
  );
  for (const one of dealer.master_identifiers) check(one, { name: [required, atMost(50)] }, 'master_identifiers.');
  // For other callers the sent app details are passed over without an error, and the list stays as
  // it was.
  if (caller.isStaff)
    dealer.customer_app_details = applyList(old.customer_app_details, sent.customer_app_details_attributes, () => ({
      id: world.serial(),
      app_name_codified: 'custom',
      app_name_pretty: null,
      website_url: null,
      apple_store_url: null,
      ios_package_id: null,
      ios_uri_protocol: null,
      google_play_store_url: null,
      android_package_id: null,
      android_uri_protocol: null,
    }));
  return dealer;
}

/**
 * Throws instead of returning a boolean, so a route only has to call it before it does any work.
 */
const mustBeStaff = ({ isStaff }: Caller) => {
  if (!isStaff) throw refuse(403, 'You are not allowed to do this.');
};

service.get('/v2/dealers', (call) => {
  // The caller's view is applied before paging, so pages are counted over visible dealers only.
  const seen = call.var.world.of(dealers).filter(({ id }) => call.var.caller.sees(id));
  return call.json(pageOf(call, seen).map((dealer) => ({ dealer: toDealer(call.var.caller, dealer) })));
});
service.get('/v2/dealers/new', (call) => {
  mustBeStaff(call.var.caller);
  return call.json({ dealer: newDealer() });
});
service.get('/v2/dealers/:id', ({ var: { caller }, req, json }) =>
  json({ dealer: toDealer(caller, caller.dealer(req.param('id'))) }),
);
service.put('/v2/dealers/:id', async (call) => {
  const { world, caller } = call.var;
  const dealer = caller.must('canViewDealerSettings').must('canEditDealerSettings').dealer(call.req.param('id'));
  const sent = await sentOf<DealerBody['dealer']>(call, 'dealer');
  // `changed` works on a copy and throws if a field is wrong, so the stored dealer is only
  // overwritten with checked fields.
  return call.json({ dealer: toDealer(caller, Object.assign(dealer, changed(world, caller, dealer, sent))) });
});

/** Creates a dealer. Its receivers are set up later, with the store. */
async function create(call: Call) {
  const { world, caller } = call.var;
  mustBeStaff(caller);
  const sent = await sentOf<DealerBody['dealer']>(call, 'dealer');
  if (sent.receiver_configurations_attributes?.length)
    throw refuse(422, { receiver_configurations: ['can not be given to a new dealer'] });
  // App details are accepted only if the same request also turns on `custom_app`.
  if (sent.customer_app_details_attributes?.length && !sent.custom_app)
    throw refuse(422, { customer_app_details: ['need the custom app'] });
  // Id 0 stands in until the dealer is stored. It lets `changed` treat every dealer as another one
  // when it looks for a taken code, and it is dropped so that `add` can give the real id.
  const { id: _, ...dealer } = changed(world, caller, { id: 0, ...newDealer() }, sent);
  const stored = world.of(dealers).add(dealer);
  // The master identifiers were made while the id was still 0, so they get the real one now.
  for (const one of stored.master_identifiers) one.dealer_id = stored.id;
  // Keeps the moment the dealer began, apart from the dealer's own record.
  world.of(beginnings).set(stored.id, new Date(world.clock.now()).toISOString());
  return call.json({ dealer: stored }, 201);
}
// Both paths create a dealer, and the id in the second one isn't read.
service.post('/v2/dealers', create);
service.post('/v2/dealers/:id', create);

/**
 * Throws if a receiver is wrong and otherwise turns its number and port into real numbers. A new
 * receiver comes without an id, so all of the dealer's receivers count as others.
 */
function checkReceiver(world: World, receiver: Omit<Receiver, 'id'>, id?: number): void {
  const others = world
    .of(receivers)
    .filter((other) => other.dealer_id === receiver.dealer_id && other.id !== id)
    .map(({ receiver_number }) => receiver_number);
  // The number may be sent as a string, so it is converted before the comparison: '7' clashes with
  // a stored 7. It has to be unique within one dealer only.
  check(receiver, {
    receiver_number: [required, isDigits, between(1, 99), unique((number) => others.includes(Number(number)))],
    name: [required, atMost(6)],
    ip_address: [required, isIpAddress],
    ip_port: [required, isDigits, between(1, 65_535)],
    description: [atMost(255)],
  });
  receiver.receiver_number = Number(receiver.receiver_number);
  receiver.ip_port = Number(receiver.ip_port);
}

/**
 * The number and port of 0 and the empty name and address don't pass `checkReceiver`, so a client
 * has to fill them in.
 */
const newReceiver = (dealer_id: number): Omit<Receiver, 'id'> => ({
  dealer_id,
  receiver_number: 0,
  name: '',
  description: null,
  ip_address: '',
  ip_port: 0,
});

service.get('/v2/dealers/:id/receivers', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('id'));
  call.var.caller.mustAny('canViewReceivers', 'canViewSystems');
  const own = call.var.world.of(receivers).filter(({ dealer_id }) => dealer_id === id);
  return call.json(pageOf(call, own).map((receiver) => ({ receiver })));
});
service.get('/v2/dealers/:id/receivers/new', (call) =>
  call.json({ receiver: newReceiver(call.var.caller.dealer(call.req.param('id')).id) }),
);
service.post('/v2/dealers/:id/receivers', async (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canViewReceivers').must('canEditDealerSettings').dealer(call.req.param('id'));
  // The fields stand directly in the body, not under a `receiver` key as in the answer.
  const receiver = applyFields(newReceiver(id), await bodyOf(call), ['dealer_id']);
  checkReceiver(world, receiver);
  return call.json({ receiver: world.of(receivers).add(receiver) }, 201);
});

/**
 * A receiver of a dealer that the caller can't see gives the same 404 as one that doesn't exist.
 */
function findReceiver(call: Call): Receiver {
  const receiver = call.var.world.of(receivers).get(call.req.param('id'));
  if (!receiver || !call.var.caller.sees(receiver.dealer_id)) throw notFound();
  return receiver;
}
service.patch('/v2/receivers/:id', async (call) => {
  call.var.caller.must('canViewReceivers').must('canEditDealerSettings');
  const receiver = findReceiver(call);
  const next = applyFields({ ...receiver }, await bodyOf(call), ['dealer_id']);
  // With its own id given, a receiver may keep its number without clashing with itself.
  checkReceiver(call.var.world, next, next.id);
  return call.json({ receiver: Object.assign(receiver, next) });
});
service.delete('/v2/receivers/:id', (call) => {
  // Deleting needs a different right from changing, `canDeleteDealerSettings` in place of
  // `canEditDealerSettings`.
  call.var.caller.must('canViewReceivers').must('canDeleteDealerSettings');
  call.var.world.of(receivers).delete(findReceiver(call).id);
  return call.json({});
});

export default service;
