/*
 * Puts two layers on a system's editor: the notice about automatic programming, and over it an
 * abort that covers the screen while it runs. On Android, setup also requests portrait, without
 * waiting for the answer.
 */
import { device } from '@/common/device/device';
import { extendScreen } from '@/common/lib/extend-screen';
import { log } from '@/common/lib/log';
import { useAutoProgNotice } from '@/common/systems/editor/auto-prog-notice';
import type { SystemScreen } from '@/common/systems/editor/screen';
import { Popups } from '@/common/ui/popups';

/** Adds to a system's editor what the phone does differently. */
export function usePhoneLayer<Editor extends SystemScreen>(editor: Editor) {
  if (device.state.platform === 'android') device.lockPortrait().catch(log.debug); // not every device supports it

  const notice = useAutoProgNotice(editor);
  return extendScreen(extendScreen(editor, notice), {
    // Calls the abort of the notice itself, so this one doesn't end up calling itself.
    abortAutoProgramming: () =>
      Popups.busy(notice.abortAutoProgramming(), 'Attempting to Cancel Auto Programming Request...'),
  });
}
