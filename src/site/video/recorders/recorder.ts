import { layer } from '@/common/lib/layer';
import { stateChange } from '@/common/router/current';
import { useParams } from '@/common/router/router';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import type { VideoChannel } from '@/common/video/devices/video-channel';
import { readSettings, VideoDeviceService } from '@/common/video/devices/video-device-service';
import { useNvr } from '@/common/video/recorders/nvr';
import { useSystemPage } from '../cameras/system-page';

/** The site's screens of a recorder. */
export function useRecorder() {
  const { force_send_tz } = useParams<{ force_send_tz?: boolean }>();
  const nvr = useNvr(useSystemPage());

  /** Also what was changed back counts. A screen without these fields sends them to be sure. */
  const isUntouched = (name: string) => nvr.form.control(name)?.dirty === false;

  async function saveDevice(redirect = false, deleting = false): Promise<void> {
    const goOn = nvr.wayOn();
    const { deviceType } = nvr;
    const sendTimeZone = force_send_tz === true || !isUntouched('time_zone') || !isUntouched('daylight_saving');
    if (!(await nvr.save(sendTimeZone))) return;
    if (sendTimeZone) {
      const text = `The ${deviceType} is being updated with selected settings and may be unavailable for editing or viewing for 1 to 2 minutes.`;
      alerts.push({ type: 'warning', text });
    }
    await (redirect ? goOn() : nvr.reload());
    if (!deleting) alerts.push({ type: 'success', text: `${deviceType} Saved` });
  }

  /** An older camera stands at this input of a converter. It is there with the next save. */
  function addChannel(channel: VideoChannel): void {
    Object.assign(channel, { placeholder: false, name: `Channel ${channel.number}`, include_in_verification: false });
  }

  /** The save takes all else along that was changed here. */
  function deleteCamera(channel: VideoChannel, redirect: boolean): Promise<void> {
    channel._destroy = true;
    return saveDevice(redirect, true);
  }

  /** Whoever has changed something is asked first: what the device answers takes its place. */
  const mayReload = () => mayLeave(nvr.isChanged);

  async function refreshChannels(): Promise<void> {
    if (await mayReload()) await nvr.refreshChannels();
  }
  async function refreshSettings(): Promise<void> {
    if (!(await mayReload())) return;
    const change = stateChange;
    const done = await nvr.during('Reading Settings...', readSettings(nvr.videoDevice)).then(
      () => true,
      () => false,
    );
    if (stateChange !== change) return;
    if (done) alerts.push({ type: 'success', text: 'Device settings retrieved.' });
    else alerts.push({ type: 'error', text: 'Unable to retrieve device settings.' });
    await nvr.refreshChannels();
  }

  /** The device is reset, however often that was tried. */
  function resetDevice(): Promise<void> {
    const { videoDevice, deviceType } = nvr;
    return nvr.remove(VideoDeviceService.delete(videoDevice.id!), deviceType, `Removing ${deviceType}`);
  }
  /** Only the system forgets it. */
  function forceDeleteVideoDevice(): Promise<void> {
    const { videoDevice, deviceType } = nvr;
    const done = `${deviceType} ${videoDevice.name} deleted.`;
    return nvr.remove(VideoDeviceService.forceDelete(videoDevice.id!), deviceType, done);
  }

  const members = {
    mayReload,
    saveDevice,
    addChannel,
    deleteCamera,
    refreshChannels,
    refreshSettings,
    resetDevice,
    forceDeleteVideoDevice,
  };
  return layer(nvr, members);
}

export type Recorder = ReturnType<typeof useRecorder>;
