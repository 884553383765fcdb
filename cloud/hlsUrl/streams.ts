/*
 * Plays a video relay as an HLS stream: the playlist names a head and the pieces available now,
 * and the film routes deliver them. Every route finds its relay by a key, and DELETE on the
 * playlist's address ends it.
 */
import { type Call, routeGroup } from '../access/service';
import { notFound } from '../core/errors';
import { filmHead, filmPiece, PIECE } from '../world/video/film/film';
import { piecesOf, relayOf, relays } from '../world/video/relays';

const service = routeGroup();

/**
 * The last part of the address in url: 'a/b/k1' gives 'k1', and no url gives ''.
 */
const keyOf = (call: Call) => call.req.query('url')?.split('/').at(-1) ?? '';

service
  .get('/stream', (call) => {
    const key = keyOf(call);
    // With first 5 and count 3 the playlist names pieces 5, 6 and 7 and starts its sequence at 5,
    // by which a player knows what it has already seen.
    const { first, count } = piecesOf(call.var.world, relayOf(call.var.world, key));
    const lines = [
      '#EXTM3U',
      '#EXT-X-VERSION:7',
      `#EXT-X-TARGETDURATION:${PIECE / 1000}`,
      `#EXT-X-MEDIA-SEQUENCE:${first}`,
      `#EXT-X-MAP:URI="film/${key}/head"`,
      ...Array.from({ length: count }, (_, place) => `#EXTINF:${PIECE / 1000},\nfilm/${key}/${first + place}`),
    ];
    return call.body(`${lines.join('\n')}\n`, 200, { 'content-type': 'application/vnd.apple.mpegurl' });
  })
  .delete((call) => {
    if (!call.var.world.of(relays).delete(keyOf(call))) throw notFound();
    return call.json({});
  });

const AS_FILM = { 'content-type': 'video/mp4' };
service.get('/film/:key/head', (call) => {
  // The head is the same for every relay, but the key is looked up here too.
  relayOf(call.var.world, call.req.param('key'));
  return call.body(filmHead(), 200, AS_FILM);
});
service.get('/film/:key/:piece{\\d+}', (call) => {
  const { world } = call.var;
  const relay = relayOf(world, call.req.param('key'));
  const { first, count } = piecesOf(world, relay);
  // The route admits digits only, so this is a number. Pieces before first are still delivered, to
  // a player that lags behind.
  const wanted = Number(call.req.param('piece'));
  // This piece of the stream doesn't exist yet.
  if (wanted >= first + count) throw notFound();
  return call.body(filmPiece(wanted, relay.clock), 200, AS_FILM);
});

export default service;
