/*
 * Lists and changes which cameras belong to which zones of a panel. Both handlers take the
 * system's id from the check of the caller's right and use it to find one list in zoneMappings,
 * which counts as empty until something is stored. An update builds a new list and stores it at
 * the end.
 */
import type { ZoneMapping } from '@/common/api/video';
import { bodyOf, routeGroup, pageOf } from '../../access/service';
import { refuse } from '../../core/errors';
import { listOf } from '../../core/records';
import { channelsOf, devicesOf } from '../../world/video/channels';
import { isSameMapping, zoneMappings } from '../../world/video/mappings';

const service = routeGroup();
const PATH = '/v2/panels/:panel/video_channel_mapped_zones';

service.get(PATH, (call) => {
  const { id } = call.var.caller.must('canViewVideoDevice').system(call.req.param('panel'));
  const own = call.var.world.of(zoneMappings).get(id) ?? [];
  return call.json(pageOf(call, own).map((video_channel_mapped_zone) => ({ video_channel_mapped_zone })));
});

/** Saves all changes or none. Adding an existing entry or removing a missing one is no error. */
service.post(`${PATH}/update_mappings`, async (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canEditVideoDevice').system(call.req.param('panel'));
  const { video_channel_mapped_zones } = await bodyOf<{
    video_channel_mapped_zones: { video_channel_mapped_zone: ZoneMapping }[];
  }>(call);
  const places = devicesOf(world, id).flatMap((device) => channelsOf(world, device.id));
  let next = world.of(zoneMappings).get(id) ?? [];
  for (const { video_channel_mapped_zone: sent } of listOf(video_channel_mapped_zones)) {
    const mapping = {
      video_channel_id: Number(sent?.video_channel_id),
      zone_record_number: Number(sent?.zone_record_number),
    };
    // The list without this entry. If it is no shorter than before, the entry is new and has to be
    // checked; one that exists is kept unchecked, even if its camera is offline by now.
    const rest = next.filter((one) => !isSameMapping(one, mapping));
    if (sent?._destroy) next = rest;
    else if (rest.length === next.length) {
      const hasCamera = places.some((place) => place.online && place.id === mapping.video_channel_id);
      // Written as a negation so that NaN, from a missing or unreadable zone number, is refused
      // too: NaN > 0 is false.
      if (!hasCamera || !(mapping.zone_record_number > 0)) throw refuse(422, { video_channel_id: ['is invalid'] });
      next = [...next, mapping];
    }
  }
  world.of(zoneMappings).set(id, next);
  return call.json({});
});

export default service;
