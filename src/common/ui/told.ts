import { alerts } from '@/common/ui/alerts';
import { getCurrentScope } from 'vue';

/** The user hears what did not work, unless the screen that began it is gone. Who asked for it gets the failure too. */
export async function told<T>(text: string, work: Promise<T>, screen = getCurrentScope()): Promise<T> {
  try {
    return await work;
  } catch (json) {
    if (screen?.active !== false) alerts.push({ type: 'error', text, json });
    throw json;
  }
}
