/*
 * Adds an ONVIF camera to a recorder and brings the page up to date. The form goes through
 * createOnce, whose callbacks add the camera, find it among the channels and correct its name.
 * After the success message one more channel refresh goes on in the background.
 */
import { createOnce } from '@/common/api/create-once';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import type { VideoChannel } from '../devices/video-channel';
import type { RemoteCameraForm } from '../devices/video-device';
import { type Nvr, reached } from './nvr';

/**
 * The first values of the form. `place` is the free position, if the recorder has fixed ones. The camera's login is
 * never stored in it.
 */
export const onvifForm = (place?: VideoChannel) => ({
  name: place?.name ?? '',
  number: place?.number,
  ip_address: '',
  port: '',
  camera_type: null as RemoteCameraForm['camera_type'],
  username: '',
  password: '',
});

export type OnvifForm = ReturnType<typeof onvifForm>;

/** Adds the camera, then reads which position it has got. */
export async function addOnvifCamera(page: Nvr, onvif: OnvifForm): Promise<void> {
  const { videoDevice, during, reload } = page;
  const { name, ip_address, port } = onvif;
  // Free positions are left out: with 1 and 2 taken and 3 a placeholder this is [1, 2], so a
  // camera that later fills 3 counts as new.
  const known = videoDevice.channels.filter(({ placeholder }) => !placeholder).map(({ number }) => number);
  const adding = createOnce<typeof known, VideoChannel, unknown>(onvif, known, {
    like: ['ONVIF camera', videoDevice.id, ip_address, port],
    create: () => during('Adding Camera...', videoDevice.addRemoteChannel(onvif)),
    async find(before) {
      await during('Refreshing Channels...', videoDevice.refreshChannels());
      await reload();
      // Taken from `page` again, as `videoDevice` above still names the object from before the
      // reload.
      return page.videoDevice.channels.find(({ placeholder, number }) => !placeholder && !before.includes(number));
    },
    async update(made) {
      if (made.name === name) return;
      made.name = name;
      await page.write();
    },
  });
  await reached('An error occurred while adding the ONVIF camera.', adding);
  alerts.push({ type: 'success', text: 'ONVIF camera added.' });
  const refreshing = during('Refreshing Channels...', videoDevice.refreshChannels());
  // Not awaited, so the caller goes on meanwhile; the reload waits for the refresh.
  void named('An error occurred while refreshing video channels.', refreshing).then(reload);
}
