/*
 * Tests service requests, the grouping by day, the tracking of technicians and the search for the
 * nearest one, against a test cloud that is rebuilt for each test. Many tests read the same
 * request twice to play two people who work on it at once, then save both copies and read it
 * again. Calls to `cloud.turn` make chosen requests fail or move the clock.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { ControlSystemsV2API } from '@/common/api/systems';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { byDay } from './by-day';
import { NearestTechService } from './nearest-tech-service';
import { ServiceRequestService } from './service-request-service';
import { TechTrackingService } from './tech-tracking-service';

let cloud: ReturnType<typeof testCloud>;
afterEach(() => void vi.useRealTimers());
beforeEach(async () => {
  // Only `Date` is faked, so timers still run and awaited calls can finish. Months count from
  // zero: this is 12 May 2026, 15:00 local time. It is set before the cloud is made, so both start
  // from the same moment.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 12, 15, 0) });
  cloud = testCloud();
  transport.send = cloud.fetch;
  const { user } = await cloud.as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  // The odd capitals and the ampersand are there for the head of a note, which should read "Mary
  // Ann Smith &amp; Co".
  UserService.setUser({ ...user, first_name: 'MARY ann', last_name: 'SMITH & co' });
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

/**
 * Matches exactly one note with nothing before or after it. Its only group is the note's body.
 */
const NOTE =
  /^<div class="service-request__note"><div class="service-request__note__id-line"><span class="service-request__note__id-line-name">Mary Ann Smith &amp; Co<\/span>- <span class="service-request__note__id-line-date">\d\d?\/\d\d?\/\d\d \d\d?:\d\d [AP]M<\/span><\/div> <div class="service-request__note__body">(.*)<\/div><\/div>$/;

test('what is typed into notes stays text, from the first one on', async () => {
  // The text given at creation is escaped but gets no head with name and date, unlike notes that
  // are added later.
  const body = { ControlSystemId: 5013, StartDate: new Date().toISOString(), Notes: 'a < b & <img src=x>' };
  const request = await ServiceRequestService.createServiceRequest(body);
  expect(request).toMatchObject({ CustomerName: "O'Neil", Notes: 'a &lt; b &amp; &lt;img src=x&gt;' });

  const empty = await ServiceRequestService.getServiceRequestById(102_002);
  await ServiceRequestService.addNotes(empty, '<b>"R&D"</b>');
  expect(NOTE.exec(empty.Notes!)?.[1]).toBe('&lt;b&gt;&quot;R&amp;D&quot;&lt;/b&gt;');
});

test('a request whose creation got no answer sends nobody twice', async () => {
  // Looks for the escaped text. Both drafts below begin with it, so a duplicate would show up as a
  // second row.
  const mine = async () => {
    const all = await ServiceRequestService.getDealerServiceRequest(741);
    return all.filter(({ Notes }) => Notes?.startsWith('Door &amp; gate'));
  };
  const draft = { DealerId: 741, ControlSystemId: 5013, StartDate: new Date().toISOString(), Notes: 'Door & gate' };
  // The cloud carries out the creation but its answer is lost, which the caller sees as status -1.
  await cloud.turn('calls', { path: 'ServiceRequests', method: 'POST', status: 0, done: true });
  await expect(ServiceRequestService.createServiceRequest(draft)).rejects.toMatchObject({ status: -1 });
  // Changed before the second try, so the test also shows that the one request left has the newer
  // text.
  draft.Notes = 'Door & gate 2';
  await ServiceRequestService.createServiceRequest(draft);
  expect(await mine()).toMatchObject([{ Notes: 'Door &amp; gate 2' }]);
});

test('a note that somebody else added meanwhile is kept', async () => {
  const read = () => ServiceRequestService.getServiceRequestById(102_001);
  // Both copies are read before either is saved, so `mine` is out of date when its note is added.
  const [mine, theirs] = [await read(), await read()];
  await ServiceRequestService.addNotes(theirs, 'First');
  await ServiceRequestService.addNotes(mine, 'Second');
  const { Notes } = await read();
  expect(Notes).toMatch(/^The kitchen door.*>First<.*>Second</);
  expect(mine.Notes).toBe(Notes);
  // Without a new note, a changed `Notes` in the caller's copy is not saved.
  await ServiceRequestService.addNotes(Object.assign(await read(), { Notes: 'As it was' }));
  expect((await read()).Notes).toBe(Notes);

  // The note is stored although the answer is a failure, so trying again could add it twice.
  await cloud.turn('calls', { path: 'ServiceRequests', method: 'PUT', status: 503, done: true });
  await expect(ServiceRequestService.addNotes(mine, 'Third')).rejects.toMatchObject({ status: 503 });
  expect(mine.Notes).toBe(Notes);
  await ServiceRequestService.addNotes(mine, 'Third');
  // Two pieces around the word mean that it occurs exactly once.
  expect(mine.Notes!.split('Third')).toHaveLength(2);
});

test('a request that is closed keeps what others changed meanwhile, and stays open when that fails', async () => {
  const mine = await ServiceRequestService.getServiceRequestById(102_001);
  const theirs = await ServiceRequestService.getServiceRequestById(102_001);
  theirs.StartDate = '2027-03-05T14:30:00.000Z';
  await ServiceRequestService.addNotes(theirs, 'Bring a ladder');

  // Without `done` the change is not carried out, and the failure stays in force until the call
  // without a status below lifts it.
  await cloud.turn('calls', { path: 'ServiceRequests', method: 'PUT', status: 503 });
  await expect(ServiceRequestService.changeStatus(mine, 'closed')).rejects.toMatchObject({ status: 503 });
  // The status in the caller's copy must not run ahead of what was saved.
  expect(mine.Status).toBe('open');
  await cloud.turn('calls', { path: 'ServiceRequests', method: 'PUT' });
  await ServiceRequestService.changeStatus(mine, 'closed', 'Done');
  const now = await ServiceRequestService.getServiceRequestById(102_001);
  expect(now).toMatchObject({ Status: 'closed', StartDate: '2027-03-05T14:30:00+00:00' });
  expect(now.Notes).toMatch(/>Bring a ladder<.*>Done</);
});

test('a request that a colleague has closed takes changes only if it is opened again', async () => {
  // The first question is answered with no, the second with yes.
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  const read = () => ServiceRequestService.getServiceRequestById(102_001);
  const mine = await read();
  // Closes the request through a separate copy, so `mine` still believes that it is open.
  await ServiceRequestService.changeStatus(await read(), 'closed');
  await ServiceRequestService.addNotes(await read()); // who changes nothing is not asked
  expect(ask).not.toHaveBeenCalled();

  mine.StartDate = '2027-03-05T14:30:00.000Z';
  const closed = await read();
  await expect(ServiceRequestService.addNotes(mine, 'Bring a ladder')).rejects.toBe('USER_CANCELLED');
  expect(await read()).toEqual(closed);
  // After the refusal the copy knows that the request is closed, yet keeps the user's own new date
  // for another try.
  expect(mine).toMatchObject({ Status: 'closed', StartDate: '2027-03-05T14:30:00.000Z' });

  await ServiceRequestService.addNotes(mine, 'Bring a ladder');
  const now = await read();
  expect(now).toMatchObject({ Status: 'open', StartDate: '2027-03-05T14:30:00+00:00' });
  expect(now.Notes).toContain('>Bring a ladder<');
});

test('the same day of another year is another day', () => {
  // Out of order on purpose, with the same day and month in two years. Index 2 is from 2025 and
  // comes first, then 3 and 0 share a day at 09:00 and 16:00, then 1.
  const days = ['2026-03-07T16:00', '2026-03-08T09:00', '2025-03-07T12:00', '2026-03-07T09:00'];
  expect(byDay(days, String)).toEqual([[days[2]], [days[3], days[0]], [days[1]]]);
});

test('a request can be closed when its system is gone', async () => {
  const request = await ServiceRequestService.getServiceRequestById(102_003);
  // The request outlives its system, and saving it must not depend on finding that system.
  await ControlSystemsV2API.destroy({ control_system_id: request.ControlSystemId });
  await ServiceRequestService.editServiceRequest(request.Id, { ...request, Status: 'closed' });
  expect((await ServiceRequestService.getServiceRequestById(request.Id)).Status).toBe('closed');
});

test('a technician has three open requests, also of other years', async () => {
  const own = await ServiceRequestService.getTechServiceRequest(31003);
  expect(own.filter(({ Status }) => Status === 'open').map(({ Id }) => Id)).toEqual([102_001, 102_002, 102_003]);
  expect(await ServiceRequestService.getTechServiceRequest(41003)).toEqual([]);
});

test('a technician’s way grows, and past days show the customers at each stop', async () => {
  const live = await TechTrackingService.getLiveTechLocations(741);
  expect(live.map(({ UserId }) => UserId)).toEqual([41003, 41004, 41005]);
  expect(live[0].UserImageUrl).toBeTruthy();

  // A position comes every ten seconds.
  const start = new Date(Math.floor(Date.now() / 10_000) * 10_000 + 2000);
  // The UTC time without separators or milliseconds, such as 20260512T150002Z. As the start lies 2
  // seconds after a multiple of ten, the next 60 seconds contain six such multiples, at 8, 18, 28,
  // 38, 48 and 58 seconds, hence six positions.
  const from = `${start.toISOString().slice(0, 19).replace(/[-:]/g, '')}Z`;
  await cloud.turn('clock', { now: start.getTime() + 60_000 });
  const { TechLocations } = await TechTrackingService.getSingleTechLocations(41003, from, 741);
  expect(TechLocations).toHaveLength(6);

  const yesterday = new Date(Date.now() - 86_400_000);
  // Month, day and year without leading zeros, here 5-11-2026.
  const date = `${yesterday.getMonth() + 1}-${yesterday.getDate()}-${yesterday.getFullYear()}`;
  const { Stops } = await TechTrackingService.getSingleTechHistoryLocations(41003, date, 741);
  // The stops cover the cases of no customer, one customer and several at the same place.
  expect(Stops.map(({ CustomerList }) => CustomerList.length)).toEqual([0, 1, 2]);
});

test('that the nearest technician can not be found is told', async () => {
  const find = () => NearestTechService.retrieveNearestTech(741, 5013);
  expect((await find()).id).toBeTypeOf('number');
  await cloud.turn('calls', { path: 'NearestTech', status: 500 });
  // The array is shared by the application, so it is emptied in place rather than replaced.
  alerts.length = 0;
  await find().catch(showFailure);
  expect(alerts).toHaveLength(1);
});
