import type { DealerCharge } from '@/common/api/billing';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PanelOD, type PanelOnDemand } from '@/common/api/store';
import { appProperties } from '@/common/config/app-properties';
import { isProgrammedAsZQ } from '@/common/config/panel-models';
import { lastRun } from '@/common/lib/last-run';
import { takeOver } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy, same } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { tell } from '@/common/ui/failures';
import type { ControlSystemEditor } from './editor';

/** Monitoring that is paid for by the month in which it was wanted. */
export interface OnDemandMonitoring {
  /** Missing where the dealer offers none, and until both lists are read. */
  panelOnDemand?: PanelOnDemand;
  /** What the dealer offers. */
  dealerCharges: readonly DealerCharge[];
  /** Makes a record when the panel has none and the dealer offers something. Always resolves. */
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
  /** Its answer brings the record's id. */
  let creation: Promise<void> | undefined;

  async function create(record: PanelOnDemand): Promise<void> {
    const sent = copy(record);
    const { DealerCharges: _, ...now } = await PanelOD.save(sent);
    takeOver(record, now, sent);
    noteRead(record, now);
  }

  /** Who may only look makes no record. */
  function firstRecord(panelId: Id): PanelOnDemand | undefined {
    const [charge] = editor.dealerCharges;
    if (!charge || !UserService.canEditSystems()) return undefined;
    return {
      PanelId: Number(panelId),
      DealerChargesId: charge.Id,
      DealerId: dealer_id,
      CanPOD: false,
      CustomerEmail: office,
    };
  }

  return {
    panelOnDemand: undefined,
    dealerCharges: [],

    async getPanelOnDemand(panelId) {
      const isLate = begin();
      try {
        const [found, charges] = await Promise.all([findRecord(panelId), readCharges(dealer_id)]);
        if (isLate()) return;
        editor.dealerCharges = charges.filter(({ Enabled }) => Enabled);
        editor.panelOnDemand = found ?? firstRecord(panelId);
      } catch (failure) {
        log.debug('Monitoring on demand can not be read', failure);
        return;
      }
      const { panelOnDemand: record } = editor;
      if (!record) return;
      if (!record.Id) {
        creation = create(record).catch((failure) => log.debug('Monitoring on demand has no record yet', failure));
        return;
      }
      noteRead(record);
      record.CustomerEmail ||= office;
    },

    async savePanelOnDemand() {
      await creation;
      const { panelOnDemand: record, panel } = editor;
      if (!record || isProgrammedAsZQ(panel.programming_type)) return;
      try {
        if (!record.Id) return await create(record);
        const putOn = editsOf(record);
        const now = await readRecord(record.PanelId);
        const next = putOn(now);
        if (!same(next, now)) await PanelOD.update(next, { id: record.Id });
        noteRead(record, next);
      } catch (failure) {
        tell(failure, 'Error saving Panel On Demand data');
      }
    },
  };
}
