/*
 * Tests the video handlers with whole requests against a test cloud, as a user, as the central
 * station and as a page that just opens an address. Before each test the world is reset and an
 * administrator signs in; the ids in the tests, such as 5022 or 21005, belong to the data that the
 * reset leaves. Tests use turn to change what a request can't: the clock, its speed, alarms and
 * the age of video.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { testCloud } from '../../core/testing';
import { filmPiece } from '../../world/video/film/film';

const { as, call, fetch, turn } = testCloud();
const DEVICES = 'apiUrl/v2/video_devices';
const SHOWROOM = 'apiUrl/v2/control_systems/5022';

type Caller = Awaited<ReturnType<typeof as>>;
let ada: Caller;
beforeEach(async () => {
  await turn('reset');
  ada = await as('admin@example.com');
});

/** Opens an address from an answer, as a page does. */
const open = (address: string, options?: RequestInit) =>
  fetch(new Request(new URL(address, 'http://cloud.test'), options));
const detailsOf = async (channel: number) =>
  (await ada('GET', `apiUrl/v2/video_channels/${channel}/streaming_details`)).data.video_channel;

describe('devices', () => {
  // Doesn't check the status, so the result is undefined if no device matches.
  const found = async (identifier: string) =>
    (await ada('GET', `${DEVICES}/search_available?identifier=${identifier}`)).data.video_device;
  const camera = { name: 'Camera 01', number: 1 };

  test('a system takes a device that was found, and no more cameras than its service allows', async () => {
    const device = await found('00:1F:54:AA:00:01');
    const add = (video_device: object) => ada('POST', `${SHOWROOM}/video_devices`, { video_device, tz_sync: false });

    expect(await add({ ...device, channels_attributes: [camera] })).toMatchObject({
      status: 201,
      data: { video_device: { id: device.id, control_system_id: 5022, channels: [camera] } },
    });
    const converter = await found('DVR100500');
    // The first is refused because it is no longer free. The second is still free, but brings more
    // cameras than there are places left.
    for (const refused of [device, converter])
      expect((await add({ ...refused, channels_attributes: [camera] })).status).toBe(422);
    expect((await ada('GET', `${DEVICES}/search_available?identifier=CAM100200`)).status).toBe(404);

    // Without force the device is reset and set free, and it keeps its id. The serial number in
    // small letters shows that case doesn't count in the search.
    await ada('DELETE', `${DEVICES}/${device.id}`);
    expect((await found('cam100200')).id).toBe(device.id);
  });

  test('a save adds, changes and removes cameras, or does nothing at all', async () => {
    // Each save also sends a new name, so the name tells whether a refused save has changed
    // anything.
    const save = (channels_attributes: object[]) =>
      ada('PUT', `${DEVICES}/21005`, { video_device: { name: 'Shop', channels_attributes }, tz_sync: false });
    const names = async () => {
      const { name, channels } = (await ada('GET', `${DEVICES}/21005`)).data.video_device;
      return [name, ...channels.map((one: { name: string }) => one.name)];
    };
    // The removal is fine by itself, as the next save shows, so the refusal comes from the camera
    // with number 4. The removal must then not happen either.
    const refused = [
      { id: 22005, _destroy: true },
      { name: 'Vault', number: 4 },
    ];
    expect((await save(refused)).status).toBe(422);
    expect(await names()).toEqual(['Converter', 'Till', 'Safe']);

    const changes = [
      { id: 22005, _destroy: true },
      { id: 22006, name: 'Vault' },
      { ...camera, number: 3 },
    ];
    expect((await save(changes)).status).toBe(200);
    // The new camera comes before the renamed one although it was added last, so the list doesn't
    // follow the order of adding.
    expect(await names()).toEqual(['Shop', 'Camera 01', 'Vault']);
  });

  test('one that can not be reached refuses all work, and can only be removed from its system', async () => {
    // This save sends no tz_sync, so the handler's own check doesn't run and the refusal has to
    // come from saving.
    const withoutCamera = { video_device: { channels_attributes: [{ id: 22004, _destroy: true }] } };
    const tries: readonly [method: string, path: string, body?: object][] = [
      ['POST', '/refresh_channels'],
      ['POST', '/test_connection'],
      ['POST', '/reactivate'],
      ['GET', '/refresh'],
      ['PUT', '', withoutCamera],
      ['DELETE', ''],
    ];
    for (const [method, path, body] of tries)
      expect((await ada(method, `${DEVICES}/21004${path}`, body)).status).toBe(409);
    expect((await ada('DELETE', `${DEVICES}/21004?force=true`)).status).toBe(204);
    // The device still exists, but is no longer among those that belong to a system, where
    // requests by id look.
    expect((await ada('GET', `${DEVICES}/21004`)).status).toBe(404);
  });

  test('the password of one that was removed from its system is not shown to those who find it', async () => {
    const { serial_number, local_password } = (await ada('GET', `${DEVICES}/21007`)).data.video_device;
    expect(local_password).toBe('demo-pass-1');
    // Has to be forced: a normal removal would write factory settings over the password, and the
    // test would no longer show that it is held back.
    await ada('DELETE', `${DEVICES}/21007?force=true`);
    const hal = await as('admin@example.net');
    const { data } = await hal('GET', `${DEVICES}/search_available?identifier=${serial_number}`);
    expect(data.video_device).toMatchObject({ id: 21007, local_password: null });
  });

  test('a recorder can add a camera of another maker if its login is right', async () => {
    // Adding a camera waits on the world's clock; at this speed the test doesn't have to sit
    // through it.
    await turn('speed', { factor: 0 });
    const add = (changes: object) => {
      const gate = { name: 'Gate', ip_address: '203.0.113.60', port: '80', username: 'gate', password: 'demo-pass-1' };
      return ada('POST', `${DEVICES}/21007/add_remote_channel`, { ...gate, number: 5, ...changes });
    };
    // A wrong password is refused as bad input, an address where no camera answers as something
    // that can't be reached.
    expect((await add({ password: 'wrong' })).status).toBe(422);
    expect((await add({ ip_address: '203.0.113.61' })).status).toBe(409);
    expect((await add({})).status).toBe(200);
    // The camera isn't a channel of the recorder yet. It waits to be saved, and until then it
    // shows up here as an addition.
    const { data } = await ada('POST', `${DEVICES}/21007/refresh_channels`, {});
    expect(data.amendments.additions).toMatchObject([{ name: 'Gate', number: 5 }]);
    // The system can have twelve cameras, and this was the last one.
    expect((await add({ number: 6 })).status).toBe(422);
  });
});

describe('pictures', () => {
  test('a camera turns as far as it goes, and its picture shows it', async () => {
    const { snapshot_url, movement_url, peripheral_status_url } = await detailsOf(22002);
    const before = await (await open(snapshot_url)).text();
    // 400 is beyond the end of the range, so the camera stops at 350. A tilt of 10 is within its
    // range and is taken as it is.
    await open(`${movement_url}?mv=P,400|T,10`, { method: 'POST' });
    expect(await (await open(peripheral_status_url)).json()).toEqual({ pt_position: '350,10', wl_leds: 'off' });
    expect(await (await open(snapshot_url)).text()).not.toBe(before);
  });

  test('the clock of a camera goes by its own time zone', async () => {
    await turn('clock', { now: '2027-07-01T12:00:00Z' });
    // Moving the clock may end the first hour in which pictures can be seen, so the alarm keeps
    // them visible.
    await turn('alarm', { id: 5022, on: true });
    const clock = async (zone: string) => {
      // With tz_sync the save also restarts the device, which must be back before its picture can
      // be opened.
      await turn('speed', { factor: 0 });
      await ada('PUT', `${DEVICES}/21003`, { video_device: { time_zone: zone }, tz_sync: true });
      // The picture is SVG, so its clock can be read as text. If there is none, the result is
      // undefined and the comparison fails.
      return /2027-0\d-\d\d \d\d:\d\d/.exec(await (await open((await detailsOf(22003)).snapshot_url)).text())?.[0];
    };
    // Noon UTC on a July day is 05:00 at UTC-7, which is summer time on the Pacific coast, and
    // 17:30 at UTC+5:30 in India. In winter the first would be 04:00.
    expect(await clock('Pacific Time (US & Canada)')).toBe('2027-07-01 05:00');
    expect(await clock('New Delhi')).toBe('2027-07-01 17:30');
  });

  test('they can be seen in a camera’s first hour and during an alarm, at addresses that expire', async () => {
    expect((await ada('GET', 'apiUrl/v2/video_channels/22012/streaming_details')).status).toBe(422);
    const [old, young] = [await detailsOf(22001), await detailsOf(22003)];
    // Opens the same two addresses each time, so a change of status comes from the world and not
    // from a new address.
    const seen = async () => [(await open(old.snapshot_url)).status, (await open(young.snapshot_url)).status];
    expect(await seen()).toEqual([200, 200]);
    await turn('alarm', { id: 5022, on: false });
    // Without the alarm only the camera in its first hour can still be seen. Renewing the video of
    // its device then ends its address too.
    expect(await seen()).toEqual([410, 200]);
    await turn('video', { id: 21003, renew: true });
    expect(await seen()).toEqual([410, 410]);
  });

  test('a recorder plays its recordings, by its own clock, until the stream is closed', async () => {
    const { proxy_url, playback_url, admin_username, admin_password } = await detailsOf(22009);
    // The proxy expects the address on the recorder as Base64, with the start time right after the
    // path, so a closing slash has to go first.
    const wanted = btoa(`${playback_url.replace(/\/$/, '')}?starttime=20270131T142501Z`);
    const authorization = `Basic ${btoa(`${admin_username}:${admin_password}`)}`;
    expect((await open(proxy_url + wanted)).status).toBe(401);
    const { GetProxyResult } = await (await open(proxy_url + wanted, { headers: { authorization } })).json();
    const stream = `/cloud/hlsUrl/stream?url=${encodeURIComponent(GetProxyResult.url)}`;
    const pieces = (await (await open(stream)).text()).match(/^film.*$/gm)!;
    expect(pieces).toHaveLength(3);
    const film = await (await open(`/cloud/hlsUrl/${pieces[0]}`)).arrayBuffer();
    // Months count from 0 in Date.UTC, so this is 31 January 2027 at 14:25:01, the start time that
    // was asked for. The first piece must begin exactly there.
    expect(new Uint8Array(film)).toEqual(filmPiece(0, Date.UTC(2027, 0, 31, 14, 25, 1)));
    await open(stream, { method: 'DELETE' });
    expect((await open(stream)).status).toBe(404);
  });

  test('neither the keys of cameras nor their pictures appear in the log', async () => {
    const { snapshot_url, peripheral_status_url } = await detailsOf(22003);
    await open(snapshot_url);
    await open(`${peripheral_status_url}?playbackid=secret`);
    const { data } = await call('GET', 'console/log');
    // The latest request comes first in the log. The key in its path and the value in its query
    // are replaced by dots.
    expect(data[0]).toMatchObject({ path: '/cloud/cameras/…/status', query: 'playbackid=…' });
    // The snapshot was opened as well, but requests for pictures must leave no entry at all.
    expect(JSON.stringify(data)).not.toContain('snapshot');
  });
});

describe('the central station', () => {
  /** Signs in with the dealer's secure id instead of a session. */
  async function station() {
    const [{ authentication_token }] = (await ada('GET', 'apiUrl/v2/dealers/741')).data.dealer.master_identifiers;
    return (method: string, path: string) => call(method, path, undefined, authentication_token);
  }

  test('sees a system in alarm, and records a clip that plays', async () => {
    const central = await station();
    const info = await central('GET', `${SHOWROOM}/video_verification_info`);
    expect(info.data).toMatchObject({ customer: { name: 'Delgado Jewelers' }, control_system: { name: 'Showroom' } });
    const { data } = await central('GET', 'dealerApiUrl/api/v1/vv/741/id/5022');
    expect(data.cameras).toEqual([{ channel_id: 22001 }, { channel_id: 22009 }]);

    const [door] = info.data.video_devices[0].channels;
    const clips = async () => (await central('GET', `apiUrl${door.clips_video_verification_path}`)).data;
    const before = await clips();
    expect(before).toHaveLength(3);
    await central('POST', `apiUrl${door.trigger_video_verification_path}`);
    // The recording has only begun, so there are still three clips. The fourth appears once the
    // clock has moved ten seconds on.
    expect(await clips()).toHaveLength(3);
    await turn('clock', { now: String(Date.now() + 10_000) });
    const { clip } = (await clips()).at(-1);
    // Both ends of a range count, so this asks for four bytes. An MP4 file starts with the length
    // of its first box in four bytes, followed by the type of the box, "ftyp".
    const part = await open(clip.url, { headers: { range: 'bytes=4-7' } });
    expect([part.status, await part.text()]).toEqual([206, 'ftyp']);
  });

  test('sees nothing else', async () => {
    const central = await station();
    // Puts the other system in alarm too, so that its refusal below is due to the missing service
    // and not to a missing alarm.
    await turn('alarm', { id: 5001, on: true });
    for (const path of [`${DEVICES}/21001`, 'apiUrl/v2/video_channels/22001/streaming_details'])
      expect((await central('GET', path)).status).toBe(403);
    // This customer has no video verification.
    expect((await central('GET', 'apiUrl/v2/control_systems/5001/video_verification_info')).status).toBe(422);
    // The same camera could be opened while the alarm was on, so this refusal is due to its end.
    await turn('alarm', { id: 5022, on: false });
    expect((await central('GET', 'apiUrl/v2/video_verification/22001')).status).toBe(422);
  });
});

test('a zone keeps its cameras when they are sent again', async () => {
  const MAPPINGS = 'apiUrl/v2/panels/5022/video_channel_mapped_zones';
  const mapping = (video_channel_id: number, zone_record_number: number, more = {}) => ({
    video_channel_mapped_zone: { video_channel_id, zone_record_number, ...more },
  });
  // Removes one entry, sends one again and adds one. The camera 22004 is in two of them with
  // different zones, so entries must be compared by both numbers.
  const sent = [mapping(22004, 2, { _destroy: true }), mapping(22001, 1), mapping(22004, 1)];
  await ada('POST', `${MAPPINGS}/update_mappings?isArray=true`, { video_channel_mapped_zones: sent });
  expect((await ada('GET', `${MAPPINGS}?page=1`)).data).toEqual([mapping(22001, 1), mapping(22004, 1)]);
  expect((await ada('GET', `${MAPPINGS}?page=2`)).data).toEqual([]);
});
