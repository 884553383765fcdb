import { device } from '@/common/device/device';
import { layer } from '@/common/lib/layer';
import { log } from '@/common/lib/log';
import { useAutoProgNotice } from '@/common/systems/editor/auto-prog-notice';
import type { SystemScreen } from '@/common/systems/editor/screen';
import { Popups } from '@/common/ui/popups';

/** The editor as the phone's pages of a system see it: some things are done here in the phone's own way. */
export function usePhoneLayer<Editor extends SystemScreen>(editor: Editor) {
  if (device.state.platform === 'android') device.lockPortrait().catch(log.debug); // not every device can

  const notice = useAutoProgNotice(editor);
  return layer(layer(editor, notice), {
    abortAutoProgramming: () =>
      Popups.busy(notice.abortAutoProgramming(), 'Attempting to Cancel Auto Programming Request...'),
  });
}
