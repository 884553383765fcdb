/*
 * Tests the recorder stream against a fake camera that writes down the times it is asked for, and
 * the mail link against names with special characters. The time zone is fixed, because the
 * expected times depend on the offset between the local clock and the recorder's.
 */
import type { VideoVerification } from '@/common/api/video';
import { alerts } from '@/common/ui/alerts';
import type { Camera } from '@/common/video/cameras/camera';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mailOf } from './clip-links';
import { useRecorderStream } from './recorder-stream';

// This time zone is five hours behind UTC, all year.
beforeEach(() => void vi.stubEnv('TZ', 'America/Bogota'));
// The list of alerts is shared between tests, and one of them counts its entries, so it is emptied
// along with the reset of clock and time zone.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  alerts.length = 0;
});

/** A recorder's camera that notes which times it is asked for, by its own clock. */
function recorder(hours: number) {
  const asked: string[] = [];
  const camera: Partial<Camera> = {
    time_zone_offset: hours,
    stream_playback: false,
    deleteExistingStream() {
      camera.stream_playback = false;
    },
    async getNVRCameraStream(start) {
      asked.push(start?.toTimeString().slice(0, 8) ?? 'live');
      // A start time makes it a playback, none makes it live. The stream's position is worked out
      // from these two fields.
      Object.assign(camera, { stream_start_time: start, stream_playback: Boolean(start) });
      return '';
    },
  };
  return { camera: camera as Camera, asked };
}

// The recorder's clock is one hour behind local time. Going back from live at 15:10:20 asks for
// 14:09:20. The alarm of 15:00:30 begins at 14:00:00; ten seconds later, a minute back is
// 13:59:10, and after ten more, a minute forward is 14:00:20.
test('a recorder is asked by its own clock, a minute before or after the picture that is shown', async () => {
  vi.useFakeTimers({ now: new Date('2027-01-31T15:10:00-05:00') });
  const { camera, asked } = recorder(-6);
  const stream = useRecorderStream([camera], () => '2027-01-31T15:00:30-05:00');
  const steps = [
    stream.goToLiveStream,
    stream.goForwardInStream, // a live stream can't go forward
    stream.goBackInStream,
    stream.goToAlarmStream,
    stream.goBackInStream,
    stream.goForwardInStream,
  ];
  for (const step of steps) {
    await step(camera);
    // Lets each stream play for ten seconds, so that a step has to count from the picture reached
    // and not from the stream's start.
    vi.advanceTimersByTime(10_000);
  }
  expect(asked).toEqual(['live', '14:09:20', '14:00:00', '13:59:10', '14:00:20']);
});

test('the user is told about a stream that fails, unless they watch another one by then', async () => {
  const [first, second] = [recorder(-5).camera, recorder(-5).camera];
  first.getNVRCameraStream = () => Promise.reject('No stream : The recorder has no such camera.');
  const stream = useRecorderStream([first, second], () => undefined);
  // The second stream is opened before the rejection of the first is handled, which makes that
  // failure late: no alert, no failed state.
  await Promise.all([stream.goToLiveStream(first), stream.goToLiveStream(second)]);
  expect([stream.hasFailed, alerts.length]).toEqual([false, 0]);
  // Now nothing replaces the stream, so the same failure is shown.
  await stream.goToLiveStream(first);
  expect([stream.hasFailed, alerts.length]).toEqual([true, 1]);
});

test("special characters in names and addresses don't break a mail", () => {
  const clip = { camera_name: 'Till', time: '09:20:29 PM', url: 'https://clips.example/1.mp4?a=1&b=2' };
  const info = {
    customer: { name: 'Fish & Chips #2', email: 'fish@example.com' },
    control_system: { name: 'Shop' },
    panels: [{ account_prefix: 1, account_number: 5022 }],
  };
  const mail = new URL(mailOf(clip as never, info as VideoVerification));
  expect(Object.fromEntries(mail.searchParams)).toEqual({
    subject: 'Clip for Fish & Chips #2 : 1-5022 - Shop, Till - 09:20:29 PM',
    body: clip.url,
  });
});
