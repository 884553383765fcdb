import { screenLeft } from '@/common/router/current';
import { useDialog } from './use-dialog';
import { getCurrentScope } from 'vue';

/** `useDialog` for a dialog that belongs to the open screen: it closes when the user leaves that screen. */
export function useQuestion<R>() {
  const dialog = useDialog<R>();
  const scope = getCurrentScope()!;
  void screenLeft().then(() => {
    if (scope.active) dialog.cancel();
  });
  return dialog;
}
