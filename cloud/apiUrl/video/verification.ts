/*
 * Lets a central station look into a system during an alarm: who the customer is, which cameras
 * there are, their streams and clips, and a way to record a new clip. The info request comes
 * first, as its answer holds the addresses of the camera requests. Each of these checks the alarm
 * again through cameraOf, so access ends when the alarm does. The last handler is for users with a
 * right in the system and asks for no alarm.
 */
import type { VideoClip, VideoVerification } from '@/common/api/video';
import type { Dealer } from '@/common/api/dealers';
import { toDealer } from '../../access/dealer-record';
import { type Call, routeGroup } from '../../access/service';
import { notFound, refuse } from '../../core/errors';
import { dealers } from '../../world/dealers/dealers';
import { customers } from '../../world/people/customers';
import type { System } from '../../world/systems/systems';
import { channelsOf, devicesOf, settingsOf, videoChannels } from '../../world/video/channels';
import { clips, clipsOf, lastAlarm, newClip } from '../../world/video/clips';
import { mustReach } from '../../world/video/hardware';
import { streamingDetails } from '../../world/video/streaming';
import { videoDevices } from '../../world/video/video';
import type { CameraChannel } from '../../world/video/views';

const service = routeGroup();

/** A central station sees a system only during an alarm, and only if the customer has video verification. */
function systemInAlarm(call: Call, id: unknown): System {
  const system = call.var.caller.watchedSystem(id);
  if (!system.known.isInAlarm || !system.services_manager.video_verification_enabled)
    throw refuse(422, 'The system is not in alarm.');
  return system;
}

service.get('/v2/control_systems/:system/video_verification_info', (call) => {
  const { world, caller } = call.var;
  const system = systemInAlarm(call, call.req.param('system'));
  const customer = world.of(customers).get(system.customer_id)!;
  const { id, video_verification_strategy, master_identifiers } = toDealer(
    caller,
    world.of(dealers).get(customer.dealer_id)!,
  ) as Dealer;
  // Fields are picked one by one, so that a station gets nothing beyond them; of the device
  // settings it sees just the time zone. A device whose cameras are all offline or not included is
  // still listed, with no channels. The last alarm is looked up by system, so all panels show the
  // same time.
  const info: VideoVerification = {
    customer: { name: customer.name, email: customer.email },
    control_system: { id: system.id, name: system.name },
    panels: system.panels.map(({ account_prefix, account_number }) => ({
      account_prefix,
      account_number,
      last_alarm_at: lastAlarm(world, system.id),
    })),
    dealer: { id, video_verification_strategy, master_identifiers },
    video_devices: devicesOf(world, system.id).map((device) => ({
      id: device.id,
      name: device.name,
      device_type: device.device_type,
      time_zone: settingsOf(world, device.id).time_zone,
      channels: channelsOf(world, device.id)
        .filter((channel) => channel.online && channel.include_in_verification)
        .map(({ id: channel, name }) => ({
          id: channel,
          name,
          channel_video_verification_path: `${CAMERA}/${channel}`,
          clips_video_verification_path: `${CAMERA}/${channel}/clips`,
          trigger_video_verification_path: `${CAMERA}/${channel}/record`,
        })),
    })),
  };
  return call.json(info);
});

/**
 * The handler above may use this although it is declared later, since it runs on a request, when
 * the module has long been loaded. The routes below read it while loading, so it must stay above
 * them.
 */
const CAMERA = '/v2/video_verification';

/** A camera that is included in video verification. */
function cameraOf(call: Call): CameraChannel {
  const { world } = call.var;
  const channel = world.of(videoChannels).get(call.req.param('channel'));
  const device = world.of(videoDevices).get(channel?.device_id);
  // A camera that isn't included gets the same answer as one that doesn't exist. This comes before
  // the alarm check, which needs the device to know the system.
  if (!channel?.include_in_verification || !device) throw notFound();
  systemInAlarm(call, device.control_system_id);
  return { channel, device };
}

service.get(`${CAMERA}/:channel`, (call) =>
  call.json({ video_channel: streamingDetails(call.var.world, cameraOf(call)) }),
);

service.get(`${CAMERA}/:channel/clips`, (call) => {
  // Clip addresses are absolute and start with the origin at which this request came in, so they
  // work wherever the cloud is served.
  const { origin } = new URL(call.req.url);
  const own = clipsOf(call.var.world, cameraOf(call).channel);
  return call.json(
    own.map(({ id, created_at, origin_event_type, key }): { clip: VideoClip } => ({
      clip: { id, created_at, origin_event_type, url: `${origin}/cloud/cameras/clips/${key}.mp4` },
    })),
  );
});

/** Starts to record a clip, which exists once it is complete. */
service.post(`${CAMERA}/:channel/record`, (call) => {
  const { world } = call.var;
  const { channel, device } = cameraOf(call);
  mustReach(world, device);
  // The clip is dated now, at the start of the recording, but joins the list ten seconds later.
  // The request is answered without waiting for that, so a client has to ask for the clips again.
  const clip = newClip(world, channel, world.clock.now(), 'MANUAL');
  world.clock.after(10, () => world.of(clips).add(clip));
  return call.json({});
});

service.get('/v2/video_channels/:channel/streaming_details', (call) => {
  const { world, caller } = call.var;
  const channel = world.of(videoChannels).get(call.req.param('channel'));
  const device = world.of(videoDevices).get(channel?.device_id);
  if (!channel || !device) throw notFound();
  caller.must('canViewVideoDevice').system(device.control_system_id);
  return call.json({ video_channel: streamingDetails(world, { channel, device }) });
});

export default service;
