/*
 * Supplies the rows that check saves of video devices, camera mappings and the forms for Hikvision
 * recorders and Digital Watchdog servers. A device is read and saved by its own object, while the
 * others need an opened system first and then a page or form built on what was read from it.
 */
import type { Form } from '@/common/forms/form';
import { openSystem } from '@/common/systems/testing';
import { VideoDevice } from '@/common/video/devices/video-device';
import { useRecorderForm } from '@/common/video/vendors/recorder-form';
import { useVendorVideo } from '@/common/video/vendors/vendor-video';
import { useWatchdogForm } from '@/common/video/vendors/watchdog-form';
import { useCameraMappings } from '@/site/video/mappings/camera-mappings';
import { effectScope } from 'vue';
import { hasRead, row } from './play';

async function openDevice(id: number): Promise<VideoDevice> {
  const device = new VideoDevice();
  // `get` fills the device it is called on, so its result isn't needed.
  await device.get(id);
  return device;
}

async function openMappings() {
  await openSystem(5022, 2008);
  // Has just the two members this page is given to work with. A call to any other would throw, as
  // the cast hides that they are absent.
  const form = { edits: () => [], pristine() {} } as unknown as Form;
  const page = effectScope().run(() => useCameraMappings(form, async () => {}))!;
  await hasRead(page.reading);
  return page;
}

async function openVendors() {
  const system = await openSystem(5023, 2009);
  const video = useVendorVideo(() => system);
  // Both are read here because the form for a recorder takes the first device and the other row
  // needs the server.
  await Promise.all([video.hikVisionDevices.read(), video.dwServer.read()]);
  return video;
}
async function openRecorder() {
  const video = await openVendors();
  return useRecorderForm(
    video,
    video.hikVisionDevices.value![0],
    () => {},
    () => true,
  );
}

export const rows = [
  row({
    what: 'recorder and its cameras',
    open: () => openDevice(21006),
    theirs: (recorder) => (recorder.channels[0].stream_quality = 'high'),
    mine: (recorder) => Object.assign(recorder.channels[0], { name: 'Cellar' }),
    save: (recorder) => recorder.save(false),
    seen: ({ channels: [wine] }) => [wine.name, wine.stream_quality],
    expected: ['Cellar', 'high'],
  }),
  row({
    what: 'recording of a camera, for which each chooses another way',
    open: () => openDevice(21006),
    theirs: ({ channels: [, stairs] }) => (stairs.events_enabled = 'scheduled'),
    // Recording on alarm and by events exclude each other: the later choice stays, and the
    // colleague's 'scheduled' is expected back as 'off'.
    mine: ({ channels: [, stairs] }) => (stairs.record_on_alarm = true),
    save: (recorder) => recorder.save(false),
    seen: ({ channels: [, stairs] }) => [stairs.record_on_alarm, stairs.events_enabled],
    expected: [true, 'off'],
  }),
  row({
    what: 'cameras of zones',
    open: openMappings,
    theirs: ({ mappedZonesToCameras: [first] }) => first.channels.push(22002),
    mine: ({ mappedZonesToCameras: [first, second] }) => {
      // 22001 was there before, and each side adds one camera to it. All three must stay, in the
      // expected order, which isn't the order of adding.
      first.channels.push(22003);
      // An emptied list is a change too and has to be stored as empty.
      second.channels = [];
    },
    save: (page) => page.save(),
    seen: ({ mappedZonesToCameras: [first, second] }) => [first.channels, second.channels],
    expected: [[22003, 22001, 22002], []],
  }),
  row({
    what: 'address of a Hikvision recorder',
    open: openRecorder,
    theirs: ({ typed }) => (typed.host = '203.0.113.52'),
    mine: ({ typed }) => (typed.streaming_port = 8554),
    // `send` is called apart from its form, so it can't rely on `this`.
    save: ({ send }) => send(),
    seen: ({ typed }) => [typed.host, typed.streaming_port],
    expected: ['203.0.113.52', 8554],
  }),
  row({
    what: 'Digital Watchdog server',
    open: async () => useWatchdogForm(await openVendors(), () => {}),
    theirs: ({ typed }) => (typed.host = '203.0.113.70'),
    mine: ({ typed }) => (typed.management_port = 7002),
    save: ({ save }) => save(),
    seen: ({ typed }) => [typed.host, typed.management_port],
    expected: ['203.0.113.70', 7002],
  }),
];
