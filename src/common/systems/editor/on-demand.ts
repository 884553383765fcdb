import type { DealerCharge } from '@/common/api/billing';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { PanelOD, type PanelOnDemand } from '@/common/api/store';
import { appProperties } from '@/common/config/app-properties';
import { isProgrammedAsZQ } from '@/common/config/panel-models';
import { lastRun } from '@/common/lib/last-run';
import { takeOver } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { isEdited, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { tell } from '@/common/ui/failures';
import type { ControlSystemEditor } from './editor';

/** Monitoring that is paid for by the month in which it was wanted. */
export interface OnDemandMonitoring {
  /**
   * Missing where the dealer offers none, and until both lists are read. A panel has none in the cloud until somebody
   * changes this service.
   */
  panelOnDemand?: PanelOnDemand;
  /** The user has changed this service. */
  readonly isOnDemandChanged: boolean;
  /** What the dealer offers. */
  dealerCharges: readonly DealerCharge[];
  /** Always resolves. */
  getPanelOnDemand(panelId: Id): Promise<void>;
  /** Part of a save; resolves also when it fails, and tells. */
  savePanelOnDemand(): Promise<void>;
}

/** Without the price that the cloud may lay beside it. */
async function readRecord(panelId: Id): Promise<PanelOnDemand> {
  const { DealerCharges: _, ...record } = await PanelOD.get({ id: panelId });
  return record;
}

async function findRecord(panelId: Id): Promise<PanelOnDemand | undefined> {
  try {
    return await readRecord(panelId);
  } catch (failure) {
    if (hasStatus(failure, 404)) return undefined;
    throw failure;
  }
}

/** The phone offers them to all. The site shows none, and there they are prices like others. */
async function readCharges(dealer_id: Id): Promise<DealerCharge[]> {
  if (appProperties.type === 'tradewell' && !UserService.canViewVelsorPricing()) return [];
  return OnDemandService.getOnDemandTierData(dealer_id);
}

export function onDemandMonitoring(editor: ControlSystemEditor): OnDemandMonitoring {
  const dealer_id = UserService.dealer_id!;
  const office = UserService.customerInfo?.email ?? null;
  const begin = lastRun();

  function blankRecord(panelId: Id): PanelOnDemand | undefined {
    const [charge] = editor.dealerCharges;
    if (!charge) return undefined;
    return {
      PanelId: Number(panelId),
      DealerChargesId: charge.Id,
      DealerId: dealer_id,
      CanPOD: false,
      CustomerEmail: office,
    };
  }

  async function create(record: PanelOnDemand): Promise<void> {
    const sent = copy(record);
    const { DealerCharges: _, ...now } = await PanelOD.save(sent);
    takeOver(record, now, sent);
    noteRead(record, now);
  }

  async function save(record: PanelOnDemand): Promise<void> {
    const isThere = async () => Boolean(record.Id ?? (await findRecord(record.PanelId)));
    if (!(await isThere())) {
      try {
        return await create(record);
      } catch (failure) {
        // A colleague may have made it at the same moment, and an answer may be lost: then it takes what was chosen here.
        if (!(await isThere())) throw failure;
      }
    }
    await saveEdits(record, {
      read: () => readRecord(record.PanelId),
      finish: (next) => ({ ...next, CustomerEmail: next.CustomerEmail || record.CustomerEmail }),
      write: async (next) => {
        await PanelOD.update(next, { id: next.Id });
      },
    });
  }

  return {
    panelOnDemand: undefined,
    dealerCharges: [],
    get isOnDemandChanged() {
      return editor.panelOnDemand !== undefined && isEdited(editor.panelOnDemand);
    },

    async getPanelOnDemand(panelId) {
      const isLate = begin();
      try {
        const [found, charges] = await Promise.all([findRecord(panelId), readCharges(dealer_id)]);
        if (isLate()) return;
        editor.dealerCharges = charges.filter(({ Enabled }) => Enabled);
        const record = found ?? blankRecord(panelId);
        if (!record) return;
        record.CustomerEmail ||= office;
        noteRead(record);
        editor.panelOnDemand = record;
      } catch (failure) {
        log.debug('Monitoring on demand can not be read', failure);
      }
    },

    async savePanelOnDemand() {
      const { panelOnDemand: record, panel } = editor;
      if (!record || isProgrammedAsZQ(panel.programming_type)) return;
      if (!record.Id && !editor.isOnDemandChanged) return;
      try {
        await save(record);
      } catch (failure) {
        tell(failure, 'Error saving Panel On Demand data');
      }
    },
  };
}
