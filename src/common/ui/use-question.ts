import { screenLeft } from '@/common/router/current';
import { useDialog } from './use-dialog';
import { getCurrentScope } from 'vue';

/** A dialog that asks on behalf of a screen: what a screen asked closes with it. */
export function useQuestion<R>() {
  const dialog = useDialog<R>();
  const scope = getCurrentScope()!;
  void screenLeft().then(() => {
    if (scope.active) dialog.cancel();
  });
  return dialog;
}
