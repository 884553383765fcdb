/*
 * Runs the record services against a test cloud that takes the place of the network. Before each
 * test the services are reset, `transport.send` is pointed at a cloud made for that test, and a
 * user signs in. The tests then call the services as a page would, and read the data again to see
 * what was stored.
 */
import { HttpFailure, transport } from '@/common/api/http';
import { ModemScheduledUpgradesService, ModemUpgradeSettingsService } from '@/common/field-work/modem-upgrades';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { atPlace } from '@/two-people/play';
import { DateUtilsService } from '@/common/video/date-utils-service';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { AuthenticationAPI } from '../api/sign-in';
import type { Note } from '../api/systems';
import { CompetitorUpgradeService } from './competitor-upgrade-service';
import { ControlSystemNotesService } from './control-system-notes-service';
import { useNoteForm } from './notes/note-form';
import { ImagesService } from '@/common/api/images';
import { MoveSystemToCustomerService } from './move-system-to-customer-service';

let asked: string[];
let cloud: ReturnType<typeof testCloud>;
beforeEach(async () => {
  resetServices();
  transport.auth_token = undefined;
  cloud = testCloud();
  asked = [];
  transport.send = (request) => {
    asked.push(new URL(request.url).pathname);
    return cloud.fetch(request);
  };
  // Needs `transport.send` from above, as the sign-in is itself a request to the test cloud. Its
  // path lands in `asked` too, so a test has to compare counts instead of expecting an empty list.
  const [{ user }] = await AuthenticationAPI.authenticate({
    user: { email: 'admin@example.com', password: 'demo-pass-1' },
  });
  UserService.login(user.email, user.authentication_token);
});

test('a note is written, changed and taken away', async () => {
  const blank = await ControlSystemNotesService.getNewNoteTemplate(5001);
  await ControlSystemNotesService.create({ ...blank, Title: 'Ladder', Body: 'Behind the <shed>.' });
  // Reads the list anew on each call, so the expectations see what was stored and not the object
  // that the test has changed.
  const find = async () => (await ControlSystemNotesService.getNotes(5001)).find(({ Title }) => Title === 'Ladder');
  const note = await find();
  expect(note).toMatchObject({ Body: 'Behind the <shed>.', CreatorFirstName: 'Ada' });
  note!.Body = 'In the shed.';
  await ControlSystemNotesService.update(note!);
  expect((await find())?.Body).toBe('In the shed.');
  await ControlSystemNotesService.destroy(note!);
  expect(await find()).toBeUndefined();
});

test.each([
  ['at the same time', false],
  ['before the text of the second came back after a new sign-in', true],
])('of two people who write into one note %s, the second joins the two texts', async (_, isBack) => {
  const read = async () => (await ControlSystemNotesService.getNotes(5001))[0];
  // One reading for each person, both taken before either writes.
  const [note, theirs] = [await read(), await read()];
  const open = (now: Note) => atPlace('note', {}, () => useNoteForm({ note: now, isNew: false }, () => {}));
  let page = open(note);
  Object.assign(theirs, { Title: 'Fuses', Body: 'Fuse 12 stays out.' });
  await ControlSystemNotesService.update(theirs);
  // Here the colleague's version is already in the note when the form opens again, while the
  // restored draft was typed over the older one. The save must still notice the change.
  if (isBack) {
    page.body.text = 'Ladder in the shed.';
    restoreDrafts(collectDrafts());
    page = open(await read());
  }
  page.body.text = 'Ladder in the shed.';
  // The first save is refused and leaves both texts in the form, the user's own first, then a
  // blank line and the colleague's. The second save goes through, because the user has had the
  // joined text in view.
  await expect(page.save()).rejects.toThrow('A colleague has changed this note');
  expect(page.body.text).toBe('Ladder in the shed.\n\nFuse 12 stays out.');
  page.body.text = 'Ladder in the shed. Fuse 12 stays out.';
  await page.save();
  expect((await read()).Body).toBe('Ladder in the shed. Fuse 12 stays out.');
  // The second person has not touched the title, so the colleague's stays.
  expect((await read()).Title).toBe('Fuses');
});

test('photos of a system are stored, found in their size and deleted one by one', async () => {
  const urls = () => ImagesService.ControlSystems.GetImageUrls(5013, 'MOBILE_LARGE');
  const before = await urls();
  await ImagesService.ControlSystems.Create(5013, new File(['x'], '../../evil.jpg', { type: 'image/jpeg' }));
  const after = await urls();
  expect(after).toHaveLength(before.length + 1);
  expect(after.join()).not.toContain('evil');
  // The new photo is expected in second place: the list equals `before` again only if exactly that
  // one is gone.
  await ImagesService.ControlSystems.DestroyImage(5013, after[1]);
  expect(await urls()).toEqual(before);
});

test('a system that replaced another maker’s is told by its status', async () => {
  const info = CompetitorUpgradeService.getCompUpgradeInfo(741, 5013);
  await expect(info).rejects.toMatchObject({ status: 404 } satisfies Partial<HttpFailure>);
  // The two attempts differ in the cell id alone, so it is the id ending in 0199 that leads to the
  // 422.
  const taken = { ControlSystemId: 5013, CompetitorName: 'bosch', CompetitorCellId: '5035550199' };
  await expect(CompetitorUpgradeService.sendRebateInfo(741, 5013, taken)).rejects.toMatchObject({ status: 422 });
  await CompetitorUpgradeService.sendRebateInfo(741, 5013, { ...taken, CompetitorCellId: '5035550200' });
  expect((await CompetitorUpgradeService.getAudit()).at(-1)).toMatchObject({ SystemName: "O'Neil Home" });
});

test('a system moves to another customer of the dealer, also when no answer says so, not to a stranger’s', async () => {
  // The cloud carries out this move, but its answer gets lost. The call must resolve all the same,
  // and the next move starts from customer 2010, where the system now is.
  await cloud.turn('calls', { path: 'ControlSystem/Move', status: 0, done: true });
  await MoveSystemToCustomerService.moveSystem(741, 2002, 2010, 5014);
  await expect(MoveSystemToCustomerService.moveSystem(741, 2010, 2501, 5014)).rejects.toMatchObject({ status: 404 });
});

test('the modem program starts without settings and with three visits', async () => {
  expect(await ModemScheduledUpgradesService.getScheduledUpgradesForDealer(741)).toHaveLength(3);
  await expect(ModemUpgradeSettingsService.getModemUpgradeSettings(741)).rejects.toMatchObject({ status: 404 });
});

test('the zone of a recorder is looked up once', async () => {
  const offset = await DateUtilsService.getOffsetForNVRTimezone('Central Time (US & Canada)');
  // Central Time is six hours behind UTC in winter and five in summer, so the result depends on
  // the day of the run.
  expect([-6, -5]).toContain(offset);
  // Counted after the first lookup, which may send requests. The second must add none, even for
  // another zone.
  const calls = asked.length;
  expect(await DateUtilsService.getOffsetForNVRTimezone('Arizona')).toBe(-5);
  expect(asked).toHaveLength(calls);
});
