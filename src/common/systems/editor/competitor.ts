import type { CompetitorUpgrade } from '@/common/api/systems';
import { hasStatus } from '@/common/api/http';
import { earnsRebate, isZNLPlus } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { DAYS_FOR_COMP_PROGRAMING } from '@/common/config/workflow';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { CompetitorUpgradeService } from '../competitor-upgrade-service';
import type { ControlSystemEditor } from './editor';

/** A system that takes the place of another maker's, for a rebate. */
export interface CompetitorUpgradeWork {
  /** `isNew` is missing as long as nobody knows whether the cloud has a record: then none is sent. */
  competitorUpgradeInfo: Partial<CompetitorUpgrade> & { isNew?: boolean };
  /** The picked photo. */
  competitorInfo: { img: File | null };
  eligibleForCompetitorUpgradeProg(): boolean;
  /** Always resolves. */
  getCompetitorUpgradeInfo(): Promise<void>;
  /** The stored photo. */
  getCompetitorImageSrc(): string | undefined;
}

const DAY = 86_400_000;

export function competitorUpgradeWork(editor: ControlSystemEditor): CompetitorUpgradeWork {
  const { dealer_id } = UserService;
  const oldest = Date.now() - DAYS_FOR_COMP_PROGRAMING.NUM * DAY;

  return {
    competitorUpgradeInfo: editor.controlSystem.isNew ? { isNew: true } : {},
    competitorInfo: { img: null },

    eligibleForCompetitorUpgradeProg() {
      const { controlSystem, panel } = editor;
      if (!controlSystem.isNew && !(Date.parse(controlSystem.created_at ?? '') > oldest)) return false;
      const { hardware_model } = panel;
      return (
        earnsRebate(hardware_model) ||
        (isZNLPlus(hardware_model) && UserService.hasFeature('allow_znl_upgrade_program'))
      );
    },

    async getCompetitorUpgradeInfo() {
      const { id } = editor.controlSystem;
      try {
        const record = await CompetitorUpgradeService.getCompUpgradeInfo(dealer_id!, id!);
        // With what was typed meanwhile.
        editor.competitorUpgradeInfo = { ...record, ...editor.competitorUpgradeInfo, isNew: false };
      } catch (failure) {
        if (hasStatus(failure, 404)) editor.competitorUpgradeInfo.isNew = true;
        else log.error('The competitor upgrade can not be read', failure);
      }
    },

    getCompetitorImageSrc() {
      if (editor.competitorUpgradeInfo.isNew !== false) return undefined;
      return `${PROPS.imageApiUrl}/Uploads/CompetitorUpgrades/${editor.controlSystem.id}/upgrade-image/upgrade-image.jpg`;
    },
  };
}
