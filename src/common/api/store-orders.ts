import type { MonitoringContractRecord } from './store';
import type { Id } from './odata';
import { get, put, resource, type Wrapped } from './resource';

export interface OrderAddress {
  business_name: string | null;
  first_name: string;
  last_name: string;
  phone: string | null;
  address1: string;
  address2: string | null;
  city: string;
  state: string;
  postal_code: string;
}

export interface OrderItem {
  /** The kind of article, in words. */
  generic_item_name: string;
  name: string;
  part_number: string;
  type: string;
  image_url: string | null;
}

/** An order in one of a dealer's sales channels. Amounts are in dollars. */
export interface StoreOrder {
  id: number;
  /** From the company store ("diy"), from Pellora, or through the sales app. */
  application: 'diy' | 'pellora' | 'sales_app';
  /** "unapproved" orders wait for the dealer. */
  status: 'unapproved' | 'approved' | 'declined' | 'shipped';
  created_at: string;
  updated_at: string;
  system_online_at: string | null;
  system_location_type: string | null;
  total: number;
  sales_tax: number;
  pro_installation_price: number;
  tracking_code: string | null;
  tracking_url: string | null;
  ship_to_dealer: boolean;
  /** The maker's own number of the order. */
  cms_order_number: string | null;
  dealer: { id: number; name: string };
  billing_address: OrderAddress;
  shipping_address: OrderAddress;
  monitoring_contract: MonitoringContractRecord | null;
  order_items: OrderItem[];
  /** Missing until the order was shipped. */
  shipment_info?: Shipment;
}

/** The shipment of an order: the device, and the system created for it. */
export interface Shipment {
  AlarmStoreOrderId: number | string;
  SerialNumber: string | null;
  OrderCreatedAt: string;
  CustomerId: number | null;
  ControlSystemId: number | null;
  AutoProgrammingId: number | null;
  AutoProgrammingStatus: string | null;
  AutoProgrammingCreatedAt: string | null;
  AutoProgrammingUpdatedAt: string | null;
  ItemType: string;
}

export interface SalesStatistics {
  statistics: { gross_sales_with_tax: number }[];
}

type Decision = { dealer_id: Id; order_id: Id };

export const StoreOrdersAPI = resource({
  base: 'companyStoreApiUrl',
  path: '/api/v1/dealers/:dealer_id/orders/:order_id/:action',
  actions: {
    indexOrders: get<{ orders?: StoreOrder[] }, 'status' | 'per_page'>(),
    getOrder: get<Wrapped<'order', StoreOrder>>(),
    approveOrder: put<Wrapped<'order', StoreOrder>, Decision>({
      dealer_id: '@dealer_id',
      order_id: '@order_id',
      action: 'approve',
    }),
    declineOrder: put<Wrapped<'order', StoreOrder>, Decision>({
      dealer_id: '@dealer_id',
      order_id: '@order_id',
      action: 'decline',
    }),
    getSalesStatistics: get<SalesStatistics, 'begin' | 'end' | 'time_grouping'>({ action: 'sales_statistics' }),
  },
});
