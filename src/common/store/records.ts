/*
 * Gives the store's records their default values: monitoring contracts, a dealer's own items and
 * install centers. Each class starts from its defaults and lets extendMe copy a partial record
 * over them, both when it is constructed and whenever newer data arrives.
 */
import type { CustomItemRecord, InstallCenterRecord, MonitoringContractRecord } from '@/common/api/store';
import type { Amount } from '@/common/lib/money';

/** The terms of monitoring contracts in months, in the order of their list. */
export const monitoring_terms = [
  { length_of_service: null, label: 'Unused' },
  { length_of_service: 1, label: 'Monthly' },
  { length_of_service: 12, label: '1-year' },
  { length_of_service: 24, label: '2-year' },
  { length_of_service: 36, label: '3-year' },
  { length_of_service: 48, label: '4-year' },
  { length_of_service: 60, label: '5-year' },
] as const;

export class MonitoringContract implements MonitoringContractRecord {
  /** Null until it was saved. */
  id: number | null = null;
  available = false;
  length_of_service: number | null = null;
  base_price: Amount = 0;
  additional_automation: Amount = 0;
  additional_cameras: Amount = 0;
  additional_cellular: Amount = 0;
  /**
   * Declared without a value, so the key is absent until a record brings it; an initializer would
   * put it into every new contract.
   */
  declare on_demand?: boolean;
  declare hardware_discount?: Amount;
  declare hardware_discount_in_dollars?: Amount;

  constructor(contract?: Partial<MonitoringContractRecord>) {
    // Field defaults are set before the constructor's body runs, so given values win over them.
    this.extendMe(contract);
  }
  extendMe(contract?: Partial<MonitoringContractRecord>): void {
    // A shallow copy in which a key that is present but undefined still replaces the default. No
    // argument at all changes nothing.
    Object.assign(this, contract);
  }
}

/** One of the dealer's own items: a part or a monthly charge. */
export class CustomItem implements CustomItemRecord {
  declare id?: number;
  title: string | null = null;
  /**
   * Null means that no price was entered, which differs from the 0 that a new contract starts
   * with.
   */
  price: Amount = null;
  available: boolean | null = null;
  billing_type: CustomItemRecord['billing_type'] = null;
  sales_tax_type = 'taxable';
  declare application?: string;

  constructor(item?: Partial<CustomItemRecord>) {
    this.extendMe(item);
  }
  extendMe(item?: Partial<CustomItemRecord>): void {
    Object.assign(this, item);
  }
}

export class InstallCenter implements InstallCenterRecord {
  declare id?: number;
  business_name = '';
  address1 = '';
  address2: string | null = '';
  city = '';
  state = '';
  postal_code = '';
  phone = '';

  constructor(center?: Partial<InstallCenterRecord>) {
    this.extendMe(center);
  }
  extendMe(center?: Partial<InstallCenterRecord>): void {
    Object.assign(this, center);
  }
}
