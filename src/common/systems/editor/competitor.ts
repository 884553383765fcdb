/*
 * Adds the competitor rebate to the system editor: whether a system qualifies, its record, its
 * photo and their part in a save. `isNew` in `competitorUpgradeInfo` steers most of it: undefined
 * means not known yet, true that the cloud has no record, false that it has one. A read merges the
 * stored record under what was typed. A save reads again unless a record is known to exist, then
 * uploads the photo, and creates or changes the record last.
 */
import { DAY } from '@/common/lib/time-spans';
import type { CompetitorUpgrade } from '@/common/api/systems';
import { hasStatus } from '@/common/api/http';
import { saveEdits } from '@/common/api/save-edits';
import { earnsRebate, isZNLPlus } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { DAYS_FOR_COMP_PROGRAMING } from '@/common/config/workflow';
import { newestPicture } from '@/common/lib/newest-picture';
import { isEdited, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { type Reading, useReading } from '@/common/ui/reading';
import { CompetitorUpgradeService } from '../competitor-upgrade-service';
import type { ControlSystemEditor } from './editor';

/** The rebate for a system that replaces one of another maker. */
export interface CompetitorUpgradeWork {
  /** `isNew` is missing until it is known whether the cloud has a record. */
  competitorUpgradeInfo: Partial<CompetitorUpgrade> & { isNew?: boolean };
  /** The chosen photo. */
  competitorInfo: { img: File | null };
  /**
   * True for a new system, or one created within the allowed days, if its panel model earns the
   * rebate.
   */
  eligibleForCompetitorUpgradeProg(): boolean;
  /** If the system already takes part, the fields are shown after this read, as they would otherwise look empty. */
  readonly competitorReading: Reading<true>;
  /** Never rejects. */
  getCompetitorUpgradeInfo(): Promise<void>;
  /** The stored photo. */
  getCompetitorImageSrc(): string | undefined;
  /** Part of a save, called after the system was saved. `wasIn`: whether the system took part when the save began. */
  saveCompetitorUpgrade(wasIn?: boolean): Promise<void>;
}

const FAILED = 'Unable to update the Competitor Upgrade information.';
const LEFT =
  'A colleague has taken this system out of the Competitor Upgrade Program meanwhile. Your changes to its information were not saved.';

export function competitorUpgradeWork(editor: ControlSystemEditor): CompetitorUpgradeWork {
  const { dealer_id } = UserService;
  // Computed once, so a system does not stop being eligible while its screen is open.
  const oldest = Date.now() - DAYS_FOR_COMP_PROGRAMING.NUM * DAY;

  // Also handed to `saveEdits`. An answer proves that the record exists, hence `isNew: false`; a
  // missing record rejects with 404.
  async function readRecord() {
    const record = await CompetitorUpgradeService.getCompUpgradeInfo(dealer_id!, editor.controlSystem.id!);
    return { ...record, isNew: false };
  }

  /** Keeps text typed before the answer arrived. */
  async function read(): Promise<void> {
    try {
      const record = await readRecord();
      // Later spreads win: stored `{ CompetitorName: 'other', CompetitorCellId: '5035550199' }`
      // under a typed name 'napco' gives 'napco' with the stored number. The result is a new
      // object, so a reference taken before the read is out of date.
      editor.competitorUpgradeInfo = { ...record, ...editor.competitorUpgradeInfo, isNew: false };
      // Gets the record as the cloud has it, not the merged one, so that text typed before the
      // answer still counts as an edit.
      noteRead(editor.competitorUpgradeInfo, record);
    } catch (failure) {
      // Only a 404 says that there is no record. After another failure `isNew` keeps its value,
      // and the next save has to find out.
      if (!hasStatus(failure, 404)) throw failure;
      editor.competitorUpgradeInfo.isNew = true;
    }
  }

  /** Changes with each upload, so that the new photo is shown. */
  let storedAt = Date.now();

  const { isNew: isNewSystem, services_manager: services } = editor.controlSystem;
  // For a system in the program the value starts undefined, until a read succeeds. Others start
  // with `true`, as there is nothing to wait for. A 404 counts as success too, because `read`
  // handles it.
  const reading = useReading<true>(
    'competitor upgrade',
    async () => {
      await read();
      return true;
    },
    { first: !isNewSystem && services.competitor_upgrade_program ? undefined : true, failed: '', isLater: true },
  );

  type Record = typeof editor.competitorUpgradeInfo;
  async function write(record: Record, send: typeof CompetitorUpgradeService.sendRebateInfo): Promise<void> {
    // `isNew` belongs to the screen and is not sent. Missing texts are sent as empty ones.
    const { isNew: _, CompetitorName = '', CompetitorCellId = '', ...others } = record;
    const id = editor.controlSystem.id!;
    await send(dealer_id!, id, { ...others, CompetitorName, CompetitorCellId, ControlSystemId: id });
  }

  async function save(record: Record): Promise<void> {
    const { sendRebateInfo, changeRebateInfo } = CompetitorUpgradeService;
    // Here `isNew` is true or false, since `saveCompetitorUpgrade` has read the record if it was
    // not known to exist.
    if (!record.isNew) {
      const name = `competitor upgrade of ${editor.controlSystem.id}`;
      await saveEdits(name, record, { read: readRecord, write: (next) => write(next, changeRebateInfo) });
      return;
    }
    await write(record, sendRebateInfo);
    // Set only after the write succeeded. If it rejects, `isNew` stays true and the next save
    // reads first.
    record.isNew = false;
    noteRead(record);
  }

  return {
    competitorUpgradeInfo: isNewSystem ? { isNew: true } : {},
    competitorInfo: { img: null },

    eligibleForCompetitorUpgradeProg() {
      const { controlSystem, panel } = editor;
      // A missing or unreadable date parses to NaN, and NaN is not greater than anything, so such
      // a system is refused. Writing this as `<= oldest` would let it through.
      if (!controlSystem.isNew && !(Date.parse(controlSystem.created_at ?? '') > oldest)) return false;
      const { hardware_model } = panel;
      return (
        earnsRebate(hardware_model) ||
        (isZNLPlus(hardware_model) && UserService.hasFeature('allow_znl_upgrade_program'))
      );
    },

    competitorReading: reading,
    getCompetitorUpgradeInfo: reading.read,

    getCompetitorImageSrc() {
      if (editor.competitorUpgradeInfo.isNew !== false) return undefined;
      const folder = `${PROPS.imageApiUrl}/Uploads/CompetitorUpgrades/${editor.controlSystem.id}/upgrade-image`;
      return newestPicture(`${folder}/upgrade-image.jpg`, storedAt);
    },

    async saveCompetitorUpgrade(wasIn = true) {
      const { controlSystem, competitorInfo } = editor;
      // Taken before the read below, so the two texts tell what the user typed, not what is
      // stored.
      const { isNew, CompetitorName, CompetitorCellId } = editor.competitorUpgradeInfo;
      if (!controlSystem.services_manager.competitor_upgrade_program) {
        // A chosen photo counts as typed. If the user took the system out, `wasIn` is false and no
        // message is needed.
        const isTyped = competitorInfo.img !== null || isEdited(editor.competitorUpgradeInfo);
        if (wasIn && isTyped) alerts.push({ type: 'warning', text: LEFT, stays: true });
        return;
      }
      if (isNew !== false) {
        // An untouched form neither creates a record nor causes a request.
        if (!CompetitorName && !CompetitorCellId && !competitorInfo.img) return;
        // A colleague, or an earlier try that got no answer, may have created the record.
        await named(FAILED, read());
      }
      if (competitorInfo.img) {
        const upload = CompetitorUpgradeService.uploadImage(dealer_id!, controlSystem.id!, competitorInfo.img);
        await named('Unable to upload the Competitor Upgrade image.', upload);
        // Moved on only after a successful upload, so a failed one leaves the address of the old
        // photo unchanged.
        storedAt = Date.now();
      }
      try {
        // Takes the record from the editor again, because `read` may have replaced the object.
        await named(FAILED, save(editor.competitorUpgradeInfo));
      } catch (failure) {
        if (!hasStatus(failure, 422)) throw failure;
        alerts.push({ type: 'error', text: `${FAILED} Duplicate Competitor Cell Identifier.` });
        // Has the form of a refused save, so that the caller can find the error by its field.
        throw { data: { errors: { competitor_cell_identifier: 'Duplicate competitor cell identifier' } } };
      }
      // Cleared last. If the record can't be saved, the photo stays chosen and is uploaded again
      // with the next try.
      competitorInfo.img = null;
    },
  };
}
