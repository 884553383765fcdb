/*
 * Lists the panels that `special` picks and orders one fixed build for them through `UpdateRun`.
 * No firmware is known beforehand: each order first asks for the panel's offers and looks for the
 * build among them. An accepted order is noted in the tab's store, so `updateStarted` stays true
 * after the run.
 */
import { tabStore } from '@/common/device/tab-store';
import { UserService } from '@/common/session/user-service';
import { computed, reactive, ref } from 'vue';
import { type Special, SPECIAL, special, specialFor } from './updatable';
import { RemoteUpdateFactory } from './remote-update-factory';
import { UpdateRun } from './update-run';
import { useUpdatable } from './use-updatable';

/** All small panels of the dealer whose firmware makes the modem hang, to be updated together. */
export function useZnlplusSpecialUpdate() {
  // The dealer's id keeps the notes of several dealers apart within one tab.
  const key = `znlplus_special_update_started_1821114_${UserService.dealer_id}`;
  const list = useUpdatable(() => special);
  /** Whether the update was already started in this tab. */
  const wasTaken = ref(tabStore.get(key) !== undefined);

  async function order(row: Special): Promise<void> {
    const isStillIn = UserService.holdSession();
    const factory = new RemoteUpdateFactory();
    factory.initialize(row.PanelId);
    const firmware = specialFor(row, await factory.getAvailableUpdates());
    // The offers may arrive after the session has ended, and then nothing may be ordered or noted.
    if (!isStillIn()) return;
    if (!firmware) throw new Error('This panel is not offered version 182 (11/14/18)');
    await factory.updatePanel(row.PanelVersion, String(SPECIAL.version), row.CustomerName, row.SystemName, firmware);
    tabStore.set(key, 'true');
    wasTaken.value = true;
  }

  return reactive({
    list,
    updateStarted: computed(() => wasTaken.value || UpdateRun.isRunning),
    // The rows are read once, before the run takes its panels out of them.
    updateAll: () => UpdateRun.start(list.rows, order),
  });
}
