import type { DealerCharge } from '@/common/api/billing';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { inTurn, saveEdits, takeTyped } from '@/common/api/save-edits';
import { PanelOD, type PanelOnDemand } from '@/common/api/store';
import { appProperties } from '@/common/config/app-properties';
import { isProgrammedAsZQ } from '@/common/config/panel-models';
import { lastRun } from '@/common/lib/last-run';
import { updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { type Edits, isEdited, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { showFailure } from '@/common/ui/failures';
import type { ControlSystemEditor } from './editor';

/** Monitoring on demand, which is paid for only in months in which it was used. */
export interface OnDemandMonitoring {
  /**
   * The panel's record. Missing if the dealer does not offer this service, and until both lists were read. The cloud
   * has no record until the service is changed for the first time.
   */
  panelOnDemand?: PanelOnDemand;
  /** The user has changed this service. */
  readonly isOnDemandChanged: boolean;
  /** The options that the dealer offers. */
  dealerCharges: readonly DealerCharge[];
  /** Never rejects. */
  getPanelOnDemand(panelId: Id): Promise<void>;
  /** Part of a save. Never rejects, but shows failures itself. */
  savePanelOnDemand(): Promise<void>;
}

/** Reads the record, without the prices that the cloud may add. */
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

/** On the phone everybody can choose these options. On the site they are prices, which only some users may see. */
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
    updateFrom(record, now, sent);
    noteRead(record, now);
  }

  async function save(record: PanelOnDemand, typed: Edits<PanelOnDemand>): Promise<void> {
    const isThere = async () => Boolean(record.Id ?? (await findRecord(record.PanelId)));
    if (!(await isThere())) {
      try {
        return await create(record);
      } catch (failure) {
        // The record may exist because a colleague has just created it, or an answer got lost. It is then updated.
        if (!(await isThere())) throw failure;
      }
    }
    const ways = {
      read: () => readRecord(record.PanelId),
      finish: (next: PanelOnDemand) => ({ ...next, CustomerEmail: next.CustomerEmail || record.CustomerEmail }),
      write: async (next: PanelOnDemand) => {
        await PanelOD.update(next, { id: next.Id });
      },
    };
    await saveEdits(`on-demand monitoring of ${record.PanelId}`, record, ways, typed);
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
        const typed = takeTyped(record); // the form is open again
        await inTurn(`on-demand monitoring of ${record.PanelId}`, () => save(record, typed));
      } catch (failure) {
        showFailure(failure, 'Error saving Panel On Demand data');
      }
    },
  };
}
