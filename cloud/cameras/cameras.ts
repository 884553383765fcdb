/*
 * Serves what cameras and recorders send: films of clips, pictures, the position and light of a
 * camera, and recordings passed on by a relay. Apart from the films, requests name a camera by a
 * key in the address, which cameraOf turns into a channel and its device. Movement and light
 * change the lens that is kept for the channel, and status reads it again. No handler asks for a
 * signed-in caller, but the recorder wants a login of its own.
 */
import type { ProxyAnswer } from '@/common/api/video';
import { type Call, routeGroup } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { clips, filmOf } from '../world/video/clips';
import { lensOf, mustReach, PAN, TILT, turns } from '../world/video/hardware';
import { recorderLogin } from '../world/video/recorder-login';
import { openRelay } from '../world/video/relays';
import { snapshot } from '../world/video/snapshot';
import { type CameraChannel, cameraOfKey } from '../world/video/views';

const service = routeGroup();

/** The films of clips, whole or in parts. Their address is enough to see them. */
service.get('/clips/:file', (call) => {
  const key = call.req.param('file').replace('.mp4', '');
  const clip = call.var.world.of(clips).find((one) => one.key === key);
  if (!clip) throw notFound();
  const film = filmOf(clip);
  const headers = { 'content-type': 'video/mp4', 'accept-ranges': 'bytes' };
  // Takes one range with a given first byte. Any other form, such as "bytes=-500", doesn't match
  // and gets the whole film.
  const range = /^bytes=(\d+)-(\d*)$/.exec(call.req.header('range') ?? '');
  if (!range) return call.body(film, 200, headers);
  // For a film of 1000 bytes, "bytes=4-" and "bytes=4-5000" both end at 999. A start at 1000 is
  // then greater than the last byte and gets a 416 with the length.
  const [first, last] = [Number(range[1]), Math.min(Number(range[2] || Infinity), film.length - 1)];
  if (first > last) return call.body(null, 416, { 'content-range': `bytes */${film.length}` });
  return call.body(film.slice(first, last + 1), 206, {
    ...headers,
    'content-range': `bytes ${first}-${last}/${film.length}`,
  });
});

/** The camera to which the key in the address belongs, if it can be reached. */
function cameraOf(call: Call): CameraChannel {
  const found = cameraOfKey(call.var.world, call.req.param('key')!);
  mustReach(call.var.world, found.device);
  return found;
}

// Both names give the same answer, one still drawing in SVG.
service.get('/:key/:picture{snapshot|mjpeg}', (call) =>
  call.body(snapshot(call.var.world, cameraOf(call)), 200, { 'content-type': 'image/svg+xml' }),
);

service.get('/:key/status', (call) => {
  const { channel, device } = cameraOf(call);
  if (!turns(device)) return call.json({ wl_leds: 'error' });
  const { pan, tilt, isLit } = lensOf(call.var.world, channel);
  return call.json({ pt_position: `${pan},${tilt}`, wl_leds: isLit ? 'on' : 'off' });
});

/**
 * Takes the smallest and largest number of the range, so the order of its ends doesn't matter.
 */
const within = (value: number, range: readonly number[]) =>
  Math.min(Math.max(value, Math.min(...range)), Math.max(...range));

/** Turns a camera by degrees ("T,30|P,70"), or to a stored position ("move,4" after "set,4"). */
service.post('/:key/movement', (call) => {
  const { channel, device } = cameraOf(call);
  if (!turns(device)) throw refuse(422, 'This camera can not turn.');
  const lens = lensOf(call.var.world, channel);
  const { mv = '', preset = '' } = call.req.query();
  // Each number replaces the angle and isn't added to it: "P,70" sent twice leaves the camera at
  // 70.
  for (const [, axis, degrees] of mv.matchAll(/([TP]),(-?\d+)/g))
    if (axis === 'T') lens.tilt = within(Number(degrees), TILT);
    else lens.pan = within(Number(degrees), PAN);
  // Comes after the turning, so a "set" in the same request stores the new angles. They are
  // copied, so later turns don't change the stored place.
  const [deed, place] = preset.split(',');
  if (deed === 'set') lens.places.set(place, { pan: lens.pan, tilt: lens.tilt });
  if (deed === 'move') {
    const known = lens.places.get(place);
    if (!known) throw refuse(422, 'The camera knows no such place.');
    Object.assign(lens, known);
  }
  return call.json({});
});

service.post('/:key/light', (call) => {
  const { channel, device } = cameraOf(call);
  if (!turns(device)) throw refuse(422, 'This camera has no light.');
  lensOf(call.var.world, channel).isLit = call.req.query('action') === '1';
  return call.json({});
});

/** A time on the recorder's clock, like "20240131T142501Z". */
const RECORDED = /\?starttime=(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/;

/** Passes requests on to a recorder. The address on the recorder follows as Base64, in either of its two alphabets. */
service.get('/:key/recorder/*', (call) => {
  const { world } = call.var;
  const { username, password } = world.of(recorderLogin);
  if (call.req.header('authorization') !== `Basic ${btoa(`${username}:${password}`)}`)
    throw refuse(401, 'The recorder refused the login.');
  const found = cameraOf(call);
  const wanted = Buffer.from(call.req.path.split('/recorder/')[1], 'base64').toString();
  const answer = (url: string | null, response_message = 'OK'): ProxyAnswer => ({
    GetProxyResult: { url, status_detail: url ? 'OK' : 'No stream', response_message },
  });
  // The address must name the very camera to which the key belongs, so a key opens no other camera
  // of the recorder. The refusal is a normal answer without a stream address.
  if (!wanted.startsWith(`rtsp://recorder.example/${found.channel.id}/`))
    return call.json(answer(null, 'The recorder has no such camera.'));
  // The first item is the whole match, which becomes NaN and is skipped. "20270131T142501Z" gives
  // 2027, 1, 31, 14, 25 and 1, and the month is lowered by one for Date.UTC. Without a start time
  // the list is empty, and the relay is opened with no time.
  const [, year, month, ...rest] = (RECORDED.exec(wanted) ?? []).map(Number);
  const [day, ...time] = rest;
  const recordedAt = year ? Date.UTC(year, month - 1, day, ...(time as [number])) : undefined;
  return call.json(answer(`rtsp://relay.example/${openRelay(world, found, recordedAt)}`));
});

export default service;
