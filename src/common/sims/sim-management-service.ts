/*
 * Wraps the calls about SIMs, plans, licences and dealers, and reduces the answer of a search to
 * the one SIM that callers work with. For that, find chooses a record by licence, status and age,
 * then derives the kind of modem from number patterns. The calls report through withProgress,
 * except the one for the history, which sends its own notices and also rejects an answer without
 * success. Nothing is kept between calls.
 */
import { type OnProgress, plainNotice } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import { PanelsDiscoveryV1API } from '@/common/api/panels';
import { DealerInfoV2API } from '@/common/api/dealers';
import {
  LicenseManagementV2API,
  PlanManagementV1API,
  PlanManagementV2API,
  type Sim,
  type SimChange,
  SimManagementV1API,
  SimManagementV2API,
} from '@/common/api/sims';
import { LTE_CARRIER_TYPE, type LteCarrierType, VALIDATION_PATTERNS } from '@/common/config/validation-patterns';
import { bracketed } from './registration';

/** A SIM found by a search, with the kind of its modem. */
export interface FoundSim extends Sim {
  isLTE: boolean;
  LTEtype: LteCarrierType;
  isVerizonV1: boolean;
}

export type LicenceKey = string | number | null | undefined;

/**
 * A missing text is tested as an empty one. RegExp.test would turn undefined into the word
 * "undefined" and search that.
 */
const matches = (pattern: keyof typeof VALIDATION_PATTERNS, text?: string | null) =>
  new RegExp(VALIDATION_PATTERNS[pattern]).test(text ?? '');

/**
 * The order decides. An IMEI of the second pattern settles the case: if its card fits neither
 * carrier, the result is NONE and ATT_DIRECT_ICCID is not tried. The card alone counts only if the
 * IMEI fits neither pattern, so the card 89011700000000000006 without an IMEI gives ATT_V2.
 */
function getLTEType({ imei, iccid }: Partial<Sim>): LteCarrierType {
  if (matches('VADIVU_VERIZON_V1_LTE_IMEI', imei)) return LTE_CARRIER_TYPE.VERIZON_V1;
  if (matches('VADIVU_QUECTEL_LTE_IMEI', imei)) {
    if (matches('VADIVU_ATT_LTE_ICCID', iccid)) return LTE_CARRIER_TYPE.ATT_V1;
    return matches('VADIVU_VERIZON_LTE_ICCID', iccid) ? LTE_CARRIER_TYPE.VERIZON_V2 : LTE_CARRIER_TYPE.NONE;
  }
  return matches('ATT_DIRECT_ICCID', iccid) ? LTE_CARRIER_TYPE.ATT_V2 : LTE_CARRIER_TYPE.NONE;
}

/**
 * Zero is a known key. Null, undefined and an empty string are not.
 */
const isKnown = (key: LicenceKey) => String(key ?? '') !== '';
/** Whether the licence is the dealer's own. A dealer without a licence owns none. */
export const isOwn = (key: LicenceKey, own: LicenceKey): boolean =>
  isKnown(own) && String(key ?? '').toLowerCase() === String(own).toLowerCase();

/** The latest active SIM. SIMs under the dealer's own licence take precedence. */
function getCorrectSimFromList(sims: readonly Sim[], licence?: LicenceKey): Sim | null {
  // A single record is returned whatever its licence or status, so callers still have to check
  // both. An empty list gives null.
  if (sims.length < 2) return sims[0] ?? null;
  const newestFirst = sims.toSorted((a, b) => Date.parse(b.created_at ?? '') - Date.parse(a.created_at ?? ''));
  // Without a known licence, each record that has one counts as own. Otherwise isOwn compares
  // whole keys, so 12 does not match 4123.
  const own = newestFirst.filter(({ license }) => license && (!isKnown(licence) || isOwn(license.key, licence)));
  // Foreign records stay if there is no own one. SystemSim can then tell "unauthorized" from
  // "new".
  const left = own.length ? own : newestFirst;
  // Status goes before age: an older active record wins over a newer inactive one. Only the exact
  // word counts, so "active-pending" is not preferred. With no active record, the newest is taken.
  return left.find(({ status_type }) => status_type === 'active') ?? left[0];
}

/** The calls to the cellular service. */
export const SimManagementService = {
  async find(sim_id: string, licence?: LicenceKey, onProgress?: OnProgress): Promise<{ sim: FoundSim | null }> {
    const { sims } = await withProgress(SimManagementV2API.search({ sim_id, identifier: sim_id }), onProgress);
    const sim = getCorrectSimFromList(sims, licence);
    if (!sim) return { sim: null };
    // A card can show LTE by itself, even if the record has no IMEI.
    const isLTE = Boolean(sim.imei) || matches('ATT_DIRECT_ICCID', sim.iccid);
    const LTEtype = isLTE ? getLTEType(sim) : LTE_CARRIER_TYPE.NONE;
    return { sim: { ...sim, isLTE, LTEtype, isVerizonV1: LTEtype === LTE_CARRIER_TYPE.VERIZON_V1 } };
  },
  getCorrectSimFromList,
  getLTEType,

  activate: (body: SimChange, onProgress?: OnProgress) => withProgress(SimManagementV1API.activate(body), onProgress),
  modify: (body: SimChange, onProgress?: OnProgress) => withProgress(SimManagementV1API.modify(body), onProgress),
  deactivate: (body: SimChange, onProgress?: OnProgress) =>
    withProgress(SimManagementV1API.deactivate(body), onProgress),

  getRatePlans: (identifier?: string | null, hardware_model?: string | null, onProgress?: OnProgress) =>
    withProgress(PlanManagementV2API.rate_plans({ identifier, hardware_model }), onProgress),
  getTextPlans: (identifier?: string | null, hardware_model?: string | null, onProgress?: OnProgress) =>
    withProgress(PlanManagementV1API.text_plans({ identifier, hardware_model }), onProgress),

  getDealerLicenses: (dealer_code: string, onProgress?: OnProgress) =>
    withProgress(LicenseManagementV2API.find_by_dealer_code({ dealer_code }), onProgress),
  getDealerPanels: (onProgress?: OnProgress) => withProgress(PanelsDiscoveryV1API.get(), onProgress),
  getCurrentDealer: (customer_id: number | string, onProgress?: OnProgress) =>
    withProgress(DealerInfoV2API.get({ customer_id }), onProgress),

  async getSIMHistory(meid: string, key?: LicenceKey, onProgress?: OnProgress) {
    // The notice of success has to wait until the answer's own success field was checked, so
    // withProgress is not used.
    const history = await SimManagementV1API.history({ meid, key }).catch((failure: unknown) => {
      onProgress?.(plainNotice('error'));
      throw failure;
    });
    // Callers treat this like a failed read: findSim goes on without a history, and
    // findOtherHolder returns undefined.
    if (!history.success) throw new Error('The cellular service holds no history of this SIM');
    onProgress?.(plainNotice('success'));
    return history;
  },
  async getSIMLogs(id: string, key?: LicenceKey, onProgress?: OnProgress) {
    const lines = await withProgress(SimManagementV1API.log({ id, key }), onProgress);
    return lines.map((line) => {
      // From "<1-5001> <5001-Main Lodge>" come the account "1-5001" and the customer "5001-Main
      // Lodge", with the number still in front. Without brackets both are undefined.
      const [account, customer] = bracketed(line.result.description);
      return { ...line, account, customer };
    });
  },
};
