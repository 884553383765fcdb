/*
 * Tests the allow list, the referral offer and the secure ids, mostly through real services whose
 * requests are answered by the test cloud. Before each test the cloud is reset, an administrator
 * signs in and the transport is replaced, which also records calls and can leave some unanswered.
 * Changes by a colleague are played by calling the services directly, past the objects under test,
 * so these still hold the older state when they save. The secure id table needs no dealer data
 * from the cloud: it works on dealers built in place and compares short strings of marks.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { DealerV2API, type MasterIdentifier } from '@/common/api/dealers';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { fromText, toText } from '@/common/lib/as-text';
import { IpWhitelistService } from '@/common/session/ip-whitelist-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { beforeEach, expect, test, vi } from 'vitest';
import { useAllowList } from './allow-list';
import { useReferralOffer } from './referral-offer';
import { useSecureIds } from './secure-ids';

const { fetch, as, turn } = testCloud();
/**
 * Method and shortened path of the requests so far. Tests empty it just before the step whose
 * calls they want to see.
 */
let asked: string[] = [];
/** Calls to these paths get no answer. */
let broken: RegExp | undefined;

// The order matters: the reset comes before the sign-in, and the dealer is set last, when the
// replaced transport is already in place.
beforeEach(async () => {
  await turn('reset');
  const ada = await as('admin@example.com');
  UserService.login(ada.user.email, ada.user.authentication_token);
  [asked, broken] = [[], undefined];
  alerts.length = 0;
  transport.send = async (request) => {
    // The split path starts with an empty part, so slice(5) drops that and four segments:
    // "/a/b/c/d/Items/7" is noted as "Items/7".
    asked.push(`${request.method} ${new URL(request.url).pathname.split('/').slice(5).join('/')}`);
    // Noted before it fails, so a call without an answer also counts as asked. The pattern is
    // tested against the whole address, not the shortened path.
    if (broken?.test(request.url)) throw new TypeError('Failed to fetch');
    return fetch(request);
  };
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
});

/** One letter for each id: "P" is active and primary, "A" only active, "-" inactive. */
const toIds = (marks: string) =>
  Array.from(marks, (mark) => ({ name: mark, active: mark !== '-', primary: mark === 'P' }) as MasterIdentifier);
/**
 * The reverse of toIds, except that primary is looked at first: an id that is primary but inactive
 * would also show as "P".
 */
const marksOf = ({ master_identifiers: ids = [] }: DealerService) =>
  ids.map(({ active, primary }) => (primary ? 'P' : active ? 'A' : '-')).join('');

/**
 * One action of the user. It gets the dealer and the ids object, so the table can list actions
 * before either exists.
 */
type Steps = (dealer: DealerService, ids: ReturnType<typeof useSecureIds>) => void;
/**
 * Changes the field first and reports it afterwards, because activeCheckboxClicked reads the new
 * state of the ids.
 */
function tick(at: number): Steps {
  return (dealer, ids) => {
    const one = dealer.master_identifiers![at];
    one.active = !one.active;
    ids.activeCheckboxClicked();
  };
}
/**
 * The switch has to change before the call, as makeActive decides by its new value whether to
 * close or restore.
 */
const turnVideo: Steps = (dealer, ids) => {
  dealer.video_verification = !dealer.video_verification;
  ids.makeActive();
};

// In the first row the primary id is closed, so the first open one takes over: "APA" becomes
// "P-A". In the second, the same id is opened again and gets its place back, because useSecureIds
// remembers it as the wanted one. In the third, closing the last open id opens the other.
test.each<[string, string, readonly Steps[], string]>([
  ['the first open one follows the primary one', 'APA', [tick(1)], 'P-A'],
  ['the primary one is closed and opened again', 'APA', [tick(1), tick(1)], 'APA'],
  ['one always stays open', '-P', [tick(1)], 'P-'],
  ['the primary one is chosen again', 'PA', [(dealer, ids) => ids.updatePrimary(dealer.master_identifiers![0])], 'PA'],
  ['without video all are closed', 'AP-', [turnVideo], '---'],
  ['with video again, closed ones stay closed', 'AP-', [turnVideo, turnVideo], 'AP-'],
])('secure ids: %s', (_, before, steps, after) => {
  const dealer = new DealerService();
  Object.assign(dealer, { video_verification: true, master_identifiers: toIds(before) });
  const ids = useSecureIds(dealer);
  // All steps share one ids object, since the wanted id and the state before switching off live
  // inside it.
  for (const step of steps) step(dealer, ids);
  expect(marksOf(dealer)).toBe(after);
});

test('closed secure ids stay closed, too, if the session ended while video was switched off', () => {
  const dealer = new DealerService();
  Object.assign(dealer, { video_verification: true, master_identifiers: toIds('AP-') });
  // Two objects for the same dealer stand for the time before and after the new sign-in. The
  // second starts without any memory of its own.
  const [before, after] = [useSecureIds(dealer), useSecureIds(dealer)];
  turnVideo(dealer, before);
  // Hands over the remembered state. Without it, makeActive would fall back on the current state
  // of the ids, which are all closed by now, and "AP-" could not come back.
  after.before.put(before.before.take([]));
  turnVideo(dealer, after);
  expect(marksOf(dealer)).toBe('AP-');
});

test('the first secure id is created when the dealer chooses to use them, goes with that choice, and is the only active one if none was active', () => {
  const dealer = new DealerService();
  Object.assign(dealer, { id: 381, name: 'Harbrook' });
  const ids = useSecureIds(dealer);
  const choose = (strategy: DealerService['video_verification_strategy']) => {
    dealer.video_verification_strategy = strategy;
    ids.changeVideoVerificationStrategy();
  };
  // The id made for the first choice is still unchanged and the only one, so the second choice
  // removes it. The next one is numbered from an empty list again and is therefore also "Secure ID
  // 1".
  choose('master_identifier');
  choose('video_verifier');
  expect(dealer.master_identifiers).toEqual([]);
  choose('master_identifier');
  expect(dealer.master_identifiers).toEqual([
    { dealer_id: 381, name: 'Harbrook Secure ID 1', active: true, primary: true },
  ]);
  // The new ids object remembers nothing, so switching video on finds two closed ids and has to
  // open one. The first becomes active and primary.
  dealer.master_identifiers = toIds('--');
  turnVideo(dealer, useSecureIds(dealer));
  expect(marksOf(dealer)).toBe('P-');
});

test("a refused address doesn't keep the others from being saved, and a second save creates none of them twice", async () => {
  const list = useAllowList(741, await IpWhitelistService.getDealerIpWhitelist(741));
  list.deleteIp(list.rows[1].key);
  for (const IpAddress of ['203.0.113.11', '203.0.113.10']) {
    await list.addIp();
    Object.assign(list.rows.at(-1)!.entry, { IpAddress, Description: 'Branch' });
  }
  await list.save().catch(showFailure);
  expect(alerts.map(({ text }) => text)).toEqual(['Error Saving Whitelist. Duplicate IP']);

  list.rows.at(-1)!.entry.IpAddress = '203.0.113.12';
  await list.save();
  const stored = await IpWhitelistService.getDealerIpWhitelist(741);
  expect(stored.map(({ IpAddress }) => IpAddress)).toEqual(['203.0.113.10', '203.0.113.11', '203.0.113.12']);
});

test('if a colleague has deleted the new primary secure id, the old one stays primary', async () => {
  const dealer = new DealerService({ dealer_id: 741 });
  await dealer.get();
  const [, second] = dealer.master_identifiers!;
  useSecureIds(dealer).updatePrimary(second);
  // Goes past the dealer object, which still holds the second id as its primary one when it saves.
  await DealerV2API.update(
    { dealer: { master_identifiers_attributes: [{ id: second.id, _destroy: true }] } },
    { dealer_id: 741 },
  );
  await dealer.updateDealer();
  expect(marksOf(dealer)).toBe('P-');
});

test('the user is told about edits of an address or a secure id that a colleague has deleted, and the rest is saved', async () => {
  const list = useAllowList(741, await IpWhitelistService.getDealerIpWhitelist(741));
  const dealer = new DealerService({ dealer_id: 741 });
  await dealer.get();
  // The entries are picked before the deletions, so that both can still be edited afterwards, one
  // of them being gone from the cloud.
  const [office, warehouse] = list.rows.map(({ entry }) => entry);
  const [first, second] = dealer.master_identifiers!;
  await IpWhitelistService.deleteDealerWhitelistIp(office);
  await DealerV2API.update(
    { dealer: { master_identifiers_attributes: [{ id: first.id, _destroy: true }] } },
    { dealer_id: 741 },
  );

  for (const entry of [office, warehouse]) entry.Description += ' 2';
  for (const one of [first, second]) one.name += ' 2';
  await Promise.all([list.save(), dealer.updateDealer()]);
  const stored = await IpWhitelistService.getDealerIpWhitelist(741);
  expect(stored.map(({ Description }) => Description)).toEqual(['Warehouse 2']);
  await dealer.get();
  expect(dealer.master_identifiers!.map(({ name }) => name)).toEqual(['Central B 2', 'Central C']);
  // Keeps the first sentence of each warning. They are sorted below because the two saves run side
  // by side, so the order of their warnings isn't fixed.
  const told = alerts.filter(({ type }) => type === 'warning').map(({ text }) => text!.split('.')[0]);
  expect(told.toSorted()).toEqual([
    'A colleague has deleted Central A 2 meanwhile',
    'A colleague has deleted Office 2 meanwhile',
  ]);
});

test('what was done to the addresses before the session ended is saved after it, beside the changes of a colleague', async () => {
  const [office, warehouse, ...others] = await IpWhitelistService.getDealerIpWhitelist(741);
  const before = useAllowList(741, [office, warehouse, ...others]);
  // Opening the list must not count as an edit, or untouched addresses would be kept and put back
  // over newer ones.
  expect(before.edits.changes()).toEqual({});
  before.rows[0].entry.Description = 'Front Office';
  before.deleteIp(before.rows[1].key);
  await before.addIp();
  Object.assign(before.rows.at(-1)!.entry, { IpAddress: '203.0.113.11', Description: 'Branch' });
  // The way through text shows that the edits survive being stored, when object identity is lost.
  const kept = fromText(toText(before.edits.take(Object.keys(before.edits.changes()))));

  await IpWhitelistService.updateDealerWhitelistIp({ ...office, IpAddress: '203.0.113.77' });
  const after = useAllowList(741, await IpWhitelistService.getDealerIpWhitelist(741));
  after.edits.put(kept);
  await after.save();
  const stored = await IpWhitelistService.getDealerIpWhitelist(741);
  expect(stored.map(({ IpAddress, Description }) => [IpAddress, Description])).toEqual([
    ['203.0.113.77', 'Front Office'],
    ...others.map(({ IpAddress, Description }) => [IpAddress, Description]),
    ['203.0.113.11', 'Branch'],
  ]);
});

/** The offer of a dealer who has written none yet. */
async function openOffer() {
  const { user } = await as('admin@example.net');
  UserService.login(user.email, user.authentication_token);
  const offer = useReferralOffer(381);
  // A missing offer gives an empty one. Any other failure doesn't reject here but shows in
  // hasFailed, with no offer to edit.
  await offer.template.read();
  return offer;
}

test('two people can write the first offer, and a lost answer creates no second one', async () => {
  // Both read before either saves, so each believes that there is no offer yet.
  const [mine, theirs] = [await openOffer(), await openOffer()];
  for (const { template } of [mine, theirs])
    Object.assign(template.value!, { CustomerMessage: 'One month free', ReferredToMessage: 'A camera' });
  // The cloud carries out the creation, but its answer is lost. The first save therefore fails
  // although the offer exists, and the second must find and change it.
  await turn('calls', { path: 'ReferralTemplates', method: 'POST', status: 0, done: true });
  await expect(mine.save(381)).rejects.toMatchObject({ status: -1 });
  await mine.save(381);
  Object.assign(theirs.template.value!, { ReferredToMessage: 'A siren' });
  await theirs.save(381);
  await mine.template.read();
  expect(mine.template.value).toMatchObject({ CustomerMessage: 'One month free', ReferredToMessage: 'A siren' });
});

test('an offer that could not be read is not changed; a missing one is created once it has a text', async () => {
  // Set before the offer is opened, so that its read fails without a status. Only a 404 would
  // count as a missing offer.
  broken = /ReferralTemplates/;
  const offer = await openOffer();
  asked = [];
  await offer.save(381);
  expect([offer.template.hasFailed, asked]).toEqual([true, []]);

  broken = undefined;
  await offer.template.read();
  asked = [];
  await offer.save(381);
  expect(asked).toEqual([]); // there is no text yet
  Object.assign(offer.template.value!, { CustomerMessage: 'One month free', ReferredToMessage: 'A camera' });
  // Assigning through the reactive object sets the image ref inside it, so save uploads the photo
  // before it writes the offer.
  offer.image = new File([new Uint8Array([0xff, 0xd8, 0xff])], 'offer.jpg', { type: 'image/jpeg' });
  await offer.save(381);
  await offer.template.read();
  expect(offer.template.value).toMatchObject({ CustomerMessage: 'One month free', HasPhoto: true });
  const { PhotoLinkSrc: before } = offer.template.value!;
  // A replaced photo keeps its place in the cloud. With the same address, the browser would show the old one.
  await vi.waitFor(async () => {
    // waitFor repeats the read until the address differs from the earlier one.
    await offer.template.read();
    expect(offer.template.value!.PhotoLinkSrc).not.toBe(before);
  });

  // Now the deletion of the photo fails. The fields are cleared only after it succeeds, so the
  // address must still be there.
  broken = /ReferralProgramImages/;
  await offer.deleteTplPhoto().catch(showFailure);
  expect(offer.template.value!.PhotoLinkSrc).toContain('ReferralImage');
  expect(alerts.at(-1)?.text).toBe('Unable to delete Customer Referral Photo');
});
