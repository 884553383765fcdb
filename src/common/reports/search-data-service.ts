/*
 * Turns typed text into OData filters and reads the matching records, of one dealer or of all.
 * `queryStringGenerator` makes one bracketed condition for each word and joins them with `and`, so
 * each word has to be in at least one field, but not all in the same one. `search` then picks the
 * list: null as the dealer reads the list of all, anything else that dealer's own. Nothing is kept
 * between searches, so a caller that starts a second one has to decide itself whose rows count.
 */
import type { Query } from '@/common/api/http';
import { contains, type Id } from '@/common/api/odata';
import {
  ControlSystemsODataAPI,
  CustomersODataAPI,
  DealerODataAPI,
  ThirdPartyVideoDevicesODataAPI,
  UserODataAPI,
  VideoDevicesODataAPI,
} from '@/common/api/reporting';
import type {
  CustomerRow,
  CustomerUserRow,
  DealerRow,
  PanelRow,
  SystemRow,
  UserRow,
  VendorDeviceRow,
  VideoDeviceRow,
} from '@/common/api/report-rows';
import { allPages, type List } from './dealer-lists';
import { OdataPageService, type OnRows } from './odata-page-service';

/** The condition that a word is in a field, or in a field of any entry of a list: "panels/serial_number". */
const test = (field: string, place: number, word: string, kind?: 'systems'): string => {
  // "panels/serial_number" gives the list `panels` and the property `serial_number`. A plain field
  // such as "name" leaves `property` undefined.
  const [list, property] = field.split('/');
  // A slash alone does not mean a list: "control_system/name" leads to a single related record and
  // is used as a path. Only with the kind `systems` is the part before the slash a list that needs
  // `any`.
  if (kind !== 'systems' || !property) return contains(field, word);
  // The variable is named after the field's place: in the search for systems,
  // "panels/serial_number" is at place 1 and becomes `panels/any(b:…)` with a condition on
  // `b/serial_number`. There are six letters, so a list field has to be among the first six.
  const each = 'abcdef'[place];
  return `${list}/any(${each}:${contains(`${each}/${property}`, word)})`;
};

/** The condition that each word is in one of the fields. */
const queryStringGenerator = (text: string, fields: readonly string[], kind?: 'systems'): string =>
  text
    .split(' ')
    .map((word) => `(${fields.map((field, place) => test(field, place, word, kind)).join(' or ')})`)
    .join(' and ');

/** Searches the records of one dealer, or without a dealer those of all. */
const search = <Row>(
  dealerId: Id | null,
  [ofDealer, ofAll]: readonly [List<Row>, List<Row>],
  options: Query,
  onRows?: OnRows<Row>,
): Promise<Row[]> =>
  dealerId === null
    ? OdataPageService.getAllPages(ofAll(options), onRows)
    : allPages(ofDealer, dealerId, options, onRows);

/**
 * Brings the system and its customer's dealer along with each device, in the same request. Options
 * inside an `$expand` are separated by semicolons, not by `&`.
 */
const DEVICE_PLACE = 'control_system($select=id,customer_id,name;$expand=customer($select=dealer_id))';

/**
 * These are the columns that `customerSearch` selects. The type fetches nothing by itself, so a
 * column added here has to be added to that `$select` too.
 */
export type FoundCustomer = Pick<
  CustomerRow,
  'dealer_account' | 'dealer_id' | 'id' | 'name' | 'city' | 'state_province'
>;
/** Within a dealer, the row has the `customer_id`. Otherwise it names the owner of the login. */
export type FoundUser = Pick<UserRow, 'id' | 'email' | 'role' | 'locked_at' | 'hidden'> &
  (
    | (Pick<CustomerUserRow, 'customer_id'> & { accessible_type?: undefined })
    | (Pick<UserRow, 'accessible_type' | 'accessible_id'> & { customer_id?: undefined })
  );
/**
 * The panels only come because `systemsSearch` expands them, with these same four columns.
 */
export type FoundSystem = Pick<SystemRow, 'id' | 'name' | 'customer_id'> & {
  panels: Pick<PanelRow, 'account_prefix' | 'account_number' | 'serial_number' | 'comm_address'>[];
};

/** The site's search. `onRows` gets the rows found so far after each page. */
export const SearchDataService = {
  queryStringGenerator,

  // "Ann Miami" finds customers with "Ann" in one of the five fields and "Miami" in the same or
  // another. The email is searched but not selected, so a row can match by something it does not
  // show.
  customerSearch: (dealerId: Id | null, text: string, onRows?: OnRows<FoundCustomer>): Promise<FoundCustomer[]> =>
    search<FoundCustomer>(
      dealerId,
      [DealerODataAPI.getCustomers, CustomersODataAPI.get],
      {
        $filter: queryStringGenerator(text, ['name', 'email', 'city', 'state_province', 'dealer_account']),
        $select: 'dealer_account,dealer_id,id,name,city,state_province',
      },
      onRows,
    ),

  // The two lists identify the owner differently, so the selected columns depend on the dealer.
  // The test for null has to stay the same as the one in `search`, or columns would be asked of
  // the wrong list.
  usersSearch: (dealerId: Id | null, text: string, onRows?: OnRows<FoundUser>): Promise<FoundUser[]> =>
    search<FoundUser>(
      dealerId,
      [DealerODataAPI.getCustomerUsers as List<FoundUser>, UserODataAPI.getUsers],
      {
        $filter: queryStringGenerator(text, ['email', 'first_name', 'last_name']),
        $select:
          dealerId === null
            ? 'accessible_type,accessible_id,id,email,role,locked_at,hidden'
            : 'id,customer_id,email,role,locked_at,hidden',
      },
      onRows,
    ),

  // Each panel condition has its own `any`, so two words may be found in two different panels of a
  // system. The casts keep the compiler from checking the rows, so `$select` and `$expand` have to
  // be kept in step with `FoundSystem` by hand.
  systemsSearch: (dealerId: Id | null, text: string, onRows?: OnRows<FoundSystem>): Promise<FoundSystem[]> =>
    search<FoundSystem>(
      dealerId,
      [DealerODataAPI.getControlSystems as List<FoundSystem>, ControlSystemsODataAPI.getSystems as List<FoundSystem>],
      {
        $filter: queryStringGenerator(text, ['name', 'panels/serial_number', 'panels/comm_address'], 'systems'),
        $select: 'id,name,customer_id',
        $expand: 'panels($select=account_prefix,account_number,serial_number,comm_address)',
      },
      onRows,
    ),

  /** For the maker's staff: searches all dealers. */
  dealersSearch: (text: string, onRows?: OnRows<DealerRow>): Promise<DealerRow[]> =>
    OdataPageService.getAllPages(
      DealerODataAPI.getDealer({
        $filter: queryStringGenerator(text, ['name', 'company_name', 'dealer_code', 'cms_account_number']),
        $select: 'id,name,company_name,dealer_code,cms_account_number',
      }),
      onRows,
    ),

  // Called without the kind `systems`, because a device has one system and not a list of them. The
  // rows are typed as whole devices, but hold only the columns selected here and the expanded
  // system.
  videoDeviceSearch: (dealerId: Id | null, text: string, onRows?: OnRows<VideoDeviceRow>): Promise<VideoDeviceRow[]> =>
    search(
      dealerId,
      [DealerODataAPI.getVideoDevices, VideoDevicesODataAPI.getVideoDevices],
      {
        $filter: queryStringGenerator(text, ['name', 'mac_address', 'serial_number', 'control_system/name']),
        $select: 'name,serial_number,mac_address,status,checked_in_at,wifi_rssi,network_ready',
        $expand: DEVICE_PLACE,
      },
      onRows,
    ),

  /** Searches doorbells, which are stored as devices of other makers. */
  thirdPartyVideoDeviceSearch: (
    dealerId: Id | null,
    text: string,
    onRows?: OnRows<VendorDeviceRow>,
  ): Promise<VendorDeviceRow[]> =>
    search(
      dealerId,
      [DealerODataAPI.getThirdPartyVideoDevices, ThirdPartyVideoDevicesODataAPI.getThirdPartyVideoDevices],
      {
        $filter: queryStringGenerator(text, ['serial_number']),
        $select: 'name,serial_number,mac_address,status,wifi_rssi',
        $expand: DEVICE_PLACE,
      },
      onRows,
    ),
};
