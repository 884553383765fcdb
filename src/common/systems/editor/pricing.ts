import { type PriceKey, type PriceList, PricingAPI } from '@/common/api/dealers';
import type { CommType, ServicesManager } from '@/common/api/systems';
import { billing } from '@/common/filters/services';
import { appProperties } from '@/common/config/app-properties';
import { isVideoOnly } from '@/common/config/panel-models';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { AUTOMATION, type FeaturePackage } from './app-services';
import type { ControlSystemEditor } from './editor';
import { isCellular } from './model-rules';

/** Choices that show a price: packages and single services. */
type Priced = Exclude<FeaturePackage, 'none'> | keyof ServicesManager | 'automation' | 'tracked_outputs';

/** The dealer's monthly price for the system. Everything is undefined for users who may not see prices. */
export interface Pricing {
  /** The price of each service. Undefined until it was read. */
  priceList?: PriceList;
  /** The price of everything that is chosen. */
  readonly totalCost: number | undefined;
  /** The total does not include the plan of the SIM, as that is still unknown. */
  readonly isPlanMissing: boolean;
  /**
   * The text with the price of a choice. Undefined if the price is unknown or hidden, or depends on a connection that
   * was not chosen yet.
   */
  priceLine(choice: Priced): string | undefined;
  getRatePlanPrice(plan: string | null | undefined): number | undefined;
  getPricingInfo(): Promise<void>;
}

const RATE_PLANS: Readonly<Record<string, PriceKey>> = {
  313: 'RatePlan313',
  315: 'RatePlan315',
  317: 'RatePlanFire',
  323: 'RatePlan323',
  332: 'RatePlan332',
  342: 'RatePlan342',
  352: 'RatePlan352',
  Backup: 'RatePlanBackup',
  SkyvaneV: 'RatePlanSkyvaneV',
  ZQ: 'RatePlanZQ',
  ZN: 'RatePlanZN',
  ZNL: 'RatePlanZNL',
  'FIRSTNET PRIMARY': 'RatePlanFirstNet',
  'FIRSTNET BACKUP': 'RatePlanFirstNetBackup',
  'FIRSTNET FIRE': 'RatePlanFirstNetFire',
};

/** The price with a SIM of the maker, and with another SIM. */
const FULL_APP: Readonly<Record<CommType, readonly [PriceKey, PriceKey]>> = {
  network: ['ChargeFullAppNetwork', 'ChargeFullAppNetwork'],
  persistent: ['ChargeFullAppNetwork', 'ChargeFullAppNetwork'],
  persistent_w_cell_backup: ['ChargeFullAppNetworkCellBackup', 'ChargeFullAppNetworkCellOther'],
  cell: ['ChargeFullAppCell', 'ChargeFullAppCellOther'],
};

/** By number of cameras: the price of video alone, and together with automation. */
const VIDEO: Readonly<Record<ServicesManager['video_service_level'], readonly [PriceKey | undefined, PriceKey]>> = {
  no_video: [undefined, 'ChargeZWaveOnly'],
  standard: ['Charge8Video', 'ChargeZWave8Video'],
  standard_plus_four: ['Charge12Video', 'ChargeZWave12Video'],
  standard_plus_eight: ['Charge16Video', 'ChargeZWave16Video'],
};

/** Services with the same price on every system. */
const SAME_PRICE: Readonly<Partial<Record<Priced, PriceKey>>> = {
  automation: 'ChargeZWaveOnly',
  traffic_count_enabled: 'ChargeTrafficCount',
  sensor_activity_enabled: 'ChargeSensorActivity',
  video_verification_enabled: 'ChargeVideoVerification',
  hikvision_doorbell_enabled: 'ChargeVideoDoorbell',
};

export function pricing(editor: ControlSystemEditor): Pricing {
  const { dealer_id } = UserService;
  const services = () => editor.controlSystem.services_manager;
  const priceOf = (key: PriceKey | undefined) => (key && editor.priceList?.[key]) || 0;
  /** A plan is only charged for a cellular connection. */
  const planPrice = () => (isCellular(editor.panel) && editor.getRatePlanPrice(editor.cellular.ratePlan)) || 0;
  const isCell = () => editor.panel.comm_type === 'cell';
  const hasPlan = () => {
    const { arming_app_enabled, full_app_enabled } = services();
    return arming_app_enabled ? isCell() : full_app_enabled && isCellular(editor.panel);
  };

  function fullAppPrice(): number {
    const { comm_type, comm_address, sim_identifier } = editor.panel;
    const hasOtherSim = comm_address && !sim_identifier;
    return comm_type ? priceOf(FULL_APP[comm_type][hasOtherSim ? 1 : 0]) : 0;
  }
  const doorPrice = () => priceOf(isCell() ? 'ChargeAdvancedReportsCell' : 'ChargeAdvancedReportsNetwork');
  function reportsPrice(): number {
    if (!services().door_edit_enabled) return 0;
    return doorPrice() * editor.panel.device_informations.filter(({ tracked }) => tracked).length;
  }

  /** The prices for the cameras, if there are any. */
  function videoKeys() {
    const { video_level, video_service_level } = services();
    return (video_level === 'premium' && VIDEO[video_service_level]) || VIDEO.no_video;
  }
  function videoPrice(): number {
    const [alone, withAutomation] = videoKeys();
    return priceOf(AUTOMATION.some((name) => services()[name]) ? withAutomation : alone);
  }

  function total(): number {
    const { arming_app_enabled, full_app_enabled, doorbell_total, ...on } = services();
    if (arming_app_enabled)
      return isCell() ? priceOf('ChargeArmingAppCell') + planPrice() : priceOf('ChargeArmingAppNetwork');
    if (!full_app_enabled) return 0;
    const parts = [
      fullAppPrice(),
      planPrice(),
      videoPrice(),
      on.traffic_count_enabled && priceOf('ChargeTrafficCount'),
      on.video_verification_enabled && priceOf('ChargeVideoVerification'),
      on.video_analytics && priceOf('ChargeVideoAnalytics'),
      on.hikvision_doorbell_enabled && priceOf('ChargeVideoDoorbell') * doorbell_total,
      on.real_time_events_enabled && reportsPrice(),
    ];
    return parts.reduce<number>((sum, part) => sum + Number(part), 0);
  }

  /** Prices with a special text or calculation. */
  const lines: Readonly<Partial<Record<Priced, () => string | undefined>>> = {
    basic() {
      if (!editor.showArmingApp()) return undefined;
      return billing(priceOf(isCellular(editor.panel) ? 'ChargeArmingAppCell' : 'ChargeArmingAppNetwork'));
    },
    standard: () => billing(fullAppPrice()),
    premium: () =>
      billing(fullAppPrice() + (editor.isPremiumWithDoorbell ? priceOf('ChargeVideoDoorbell') : reportsPrice())),
    real_time_events_enabled: () => `${billing(doorPrice())} per door`,
    hikvision_doorbell_enabled: () => `${billing(priceOf('ChargeVideoDoorbell'))} per doorbell`,
    video_level: () =>
      services().video_level === 'none'
        ? `Starting at ${billing(priceOf('Charge8Video'))}`
        : billing(priceOf(videoKeys()[0])),
  };

  return {
    priceList: undefined,
    get totalCost() {
      const { comm_type, hardware_model } = editor.panel;
      // "Video Only" systems have no connection, even if the record still has an old one until it is saved.
      return editor.priceList && comm_type && !isVideoOnly(hardware_model) ? total() : undefined;
    },
    get isPlanMissing() {
      return editor.totalCost !== undefined && hasPlan() && editor.cellular.ratePlan === undefined;
    },
    priceLine(choice) {
      const { comm_type, hardware_model } = editor.panel;
      if (!editor.priceList || !(comm_type || isVideoOnly(hardware_model))) return undefined;
      return lines[choice] ? lines[choice]() : billing(priceOf(SAME_PRICE[choice]));
    },
    getRatePlanPrice(plan) {
      const key = RATE_PLANS[plan ?? ''];
      return editor.priceList && key && priceOf(key);
    },
    async getPricingInfo() {
      if (appProperties.type !== 'tradewell' || !UserService.canViewVelsorPricing()) return; // the phone shows no prices
      try {
        editor.priceList = await PricingAPI.getPricing({ dealer_id });
      } catch (failure) {
        log.debug('The prices can not be read', failure);
      }
    },
  };
}
