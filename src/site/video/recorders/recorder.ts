import { lastRun } from '@/common/lib/last-run';
import { layer } from '@/common/lib/layer';
import { useParams } from '@/common/router/router';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import type { VideoChannel } from '@/common/video/devices/video-channel';
import { readSettings } from '@/common/video/devices/video-device-service';
import { useNvr } from '@/common/video/recorders/nvr';
import { useWayToSystem } from '../cameras/way-to-system';

/** The site's screens of a recorder. */
export function useRecorder() {
  /** Once its clock was set here, every save sends it. A screen without these fields does so to be sure. */
  let isClockSent = useParams<{ force_send_tz?: boolean }>().force_send_tz === true;
  const isUntouched = (name: string) => nvr.form.control(name)?.dirty === false;
  const nvr = useNvr(
    useWayToSystem(),
    () => (isClockSent ||= !isUntouched('time_zone') || !isUntouched('daylight_saving')),
  );
  const begin = lastRun();

  function tellOfClock(): void {
    const text = `The ${nvr.deviceType} is being updated with selected settings and may be unavailable for editing or viewing for 1 to 2 minutes.`;
    if (isClockSent) alerts.push({ type: 'warning', text });
  }
  async function saveDevice(): Promise<void> {
    if (!(await nvr.save())) return;
    tellOfClock();
    alerts.push({ type: 'success', text: `${nvr.deviceType} Saved` });
  }

  /** An older camera stands at this input of a converter. It is there with the next save. */
  function addChannel(channel: VideoChannel): void {
    Object.assign(channel, { placeholder: false, name: `Channel ${channel.number}`, include_in_verification: false });
  }

  /** All else that was changed here is saved with it. */
  async function deleteCamera(channel: VideoChannel, redirect: boolean): Promise<void> {
    channel._destroy = true;
    await nvr.write();
    tellOfClock();
    if (redirect) nvr.cancel();
    else await nvr.reload();
  }

  /** Whoever has changed something is asked first: what the device answers takes its place. */
  const mayReload = () => mayLeave(nvr.isChanged);

  async function refreshChannels(): Promise<void> {
    if (await mayReload()) await nvr.refreshChannels();
  }
  async function refreshSettings(): Promise<void> {
    if (!(await mayReload())) return;
    const isLate = begin();
    const done = await nvr.during('Reading Settings...', readSettings(nvr.videoDevice)).then(
      () => true,
      () => false,
    );
    if (isLate()) return;
    if (done) alerts.push({ type: 'success', text: 'Device settings retrieved.' });
    else alerts.push({ type: 'error', text: 'Unable to retrieve device settings.' });
    await nvr.refreshChannels();
  }

  return layer(nvr, { mayReload, saveDevice, addChannel, deleteCamera, refreshChannels, refreshSettings });
}

export type Recorder = ReturnType<typeof useRecorder>;
