import { lastRun } from '@/common/lib/last-run';
import { extendScreen } from '@/common/lib/extend-screen';
import { useParams } from '@/common/router/router';
import { alerts } from '@/common/ui/alerts';
import type { VideoChannel } from '@/common/video/devices/video-channel';
import { readSettings } from '@/common/video/devices/video-device-service';
import { useNvr } from '@/common/video/recorders/nvr';
import { useBackToSystem } from '../cameras/back-to-system';

/** What the site's pages about a recorder have in common. */
export function useRecorder() {
  /**
   * Whether saves also send the settings of the clock. They do after these were changed here, and on pages without the
   * fields for them, to be sure.
   */
  let isClockSent = useParams<{ force_send_tz?: boolean }>().force_send_tz === true;
  const isClockShown = () => nvr.form.control('time_zone') !== undefined;
  const nvr = useNvr(useBackToSystem(), () => (isClockSent ||= !isClockShown() || nvr.videoDevice.isClockChanged()));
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

  /** For an older camera that is connected to this input of a converter. The next save adds it. */
  function addChannel(channel: VideoChannel): void {
    Object.assign(channel, { placeholder: false, name: `Channel ${channel.number}`, include_in_verification: false });
  }

  /** This also saves all other changes on the page. */
  async function deleteCamera(channel: VideoChannel, redirect: boolean): Promise<void> {
    channel._destroy = true;
    await nvr.write();
    tellOfClock();
    if (redirect) nvr.cancel();
    else await nvr.reload();
  }

  /** What is read from the device replaces all changes on the page. So the user is asked first. */
  const mayReload = () => nvr.mayLeave();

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

  return extendScreen(nvr, { mayReload, saveDevice, addChannel, deleteCamera, refreshChannels, refreshSettings });
}

export type Recorder = ReturnType<typeof useRecorder>;
