import { alerts } from '@/common/ui/alerts';
import type { VideoChannel } from '../devices/video-channel';
import type { RemoteCameraForm } from '../devices/video-device';
import { type Nvr, tellFailure } from './nvr';

/** For the free place of a recorder that has such. The camera's login is never part of the place itself. */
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

/** True when the recorder has it; which place it got is read after that. */
export async function addOnvifCamera({ videoDevice, during, reload }: Nvr, onvif: OnvifForm): Promise<boolean> {
  try {
    await during('Adding Camera...', videoDevice.addRemoteChannel(onvif));
  } catch (failure) {
    tellFailure(failure, 'An error occurred while adding the ONVIF camera.');
    return false;
  }
  alerts.push({ type: 'success', text: 'ONVIF camera added.' });
  during('Refreshing Channels...', videoDevice.refreshChannels()).then(reload, (json) =>
    alerts.push({ type: 'error', text: 'An error occurred while refreshing video channels.', json }),
  );
  return true;
}
