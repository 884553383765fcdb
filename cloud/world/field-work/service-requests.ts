import type { ServiceRequest } from '@/common/api/field-work';
import { Table, type World } from '../../core/world';
import { customers } from '../people/customers';
import { formerStaff, logins } from '../people/people';
import { systems } from '../systems/systems';

type Place = Pick<
  ServiceRequest,
  | 'ControlSystemName'
  | 'ControlSystemCustomerAddress'
  | 'ControlSystemAddress1'
  | 'ControlSystemAddress2'
  | 'ControlSystemCity'
  | 'ControlSystemState'
  | 'ControlSystemZip'
  | 'CustomerId'
  | 'CustomerName'
  | 'CustomerPhoneNumber'
  | 'CustomerEmail'
  | 'PanelHardwareModel'
  | 'PanelSoftwareVersion'
  | 'PanelAccountNumber'
>;

/** A stored service request. The fields about its system and people are read from their records. */
export type StoredRequest = Pick<
  ServiceRequest,
  | 'Id'
  | 'DealerId'
  | 'TechnicianId'
  | 'ControlSystemId'
  | 'Type'
  | 'Status'
  | 'StartDate'
  | 'ClosedDate'
  | 'CompletedDate'
  | 'Notes'
> & {
  readonly creator: string;
  /** Where the system was. Set when it is deleted. */
  place?: Place;
};

/** The same time of day, so many days after the start. */
function day(world: World, days: number, years = 0): string {
  const date = new Date(world.start);
  date.setFullYear(date.getFullYear() + years, date.getMonth(), date.getDate() + days);
  return date.toISOString();
}

export function serviceRequests(world: World): Table<StoredRequest, 'Id'> {
  const request = (
    Id: number,
    TechnicianId: number,
    ControlSystemId: number,
    StartDate: string,
    more: Partial<StoredRequest> = {},
  ): StoredRequest => ({
    Id,
    DealerId: 741,
    TechnicianId,
    ControlSystemId,
    Type: 'service',
    Status: 'open',
    StartDate,
    ClosedDate: null,
    CompletedDate: null,
    Notes: null,
    creator: 'Ada Quinn',
    ...more,
  });
  const closed = (days: number) => ({ Status: 'closed', ClosedDate: world.daysAgo(days) }) as const;
  const [tess, milo] = [31003, 31004];
  return new Table<StoredRequest, 'Id'>(
    102_001,
    [
      request(102_001, tess, 5013, day(world, 0), { Notes: 'The kitchen door reports open when it is shut.' }),
      request(102_002, tess, 5014, day(world, 0, -1)),
      request(102_003, tess, 5001, day(world, 3), { Notes: 'R&amp;D &lt;gate 2&gt;' }),
      request(102_004, tess, 5022, day(world, -29), closed(29)),
      request(102_005, tess, 5006, day(world, -31), closed(31)),
      request(102_006, milo, 5006, day(world, 1), { Type: 'install' }),
      request(102_007, milo, 6150, day(world, 2)),
    ],
    'Id',
  );
}

function placeOf(world: World, systemId: number): Place {
  const system = world.of(systems).get(systemId);
  const customer = world.of(customers).get(system?.customer_id);
  const panel = system?.panels[0];
  const { address_1 = null, address_2 = null, city = null, state = null, postal_code = null } = system ?? {};
  return {
    ControlSystemName: system?.name ?? '',
    ControlSystemCustomerAddress: [address_1, address_2, city, state, postal_code].filter(Boolean).join(', '),
    ControlSystemAddress1: address_1,
    ControlSystemAddress2: address_2,
    ControlSystemCity: city,
    ControlSystemState: state,
    ControlSystemZip: postal_code,
    CustomerId: customer?.id ?? 0,
    CustomerName: customer?.name ?? '',
    CustomerPhoneNumber: customer?.phone1 ?? null,
    CustomerEmail: customer?.email ?? null,
    PanelHardwareModel: panel?.hardware_model ?? null,
    // Until the panel has connected, its record has only the planned version.
    PanelSoftwareVersion: (panel?.arming_system && panel.software_version) || null,
    PanelAccountNumber: panel?.account_number ? String(panel.account_number) : null,
  };
}

/** Called before a system is deleted. Its requests keep the address, but no longer link to the system. */
export function keepAddress(world: World, systemId: number): void {
  const place = { ...placeOf(world, systemId), CustomerId: 0 };
  const own = world.of(serviceRequests).filter(({ ControlSystemId }) => ControlSystemId === systemId);
  for (const request of own) request.place = place;
}

/** A service request with all fields about the system and the people. */
export function describe(world: World, { creator, place, ...request }: StoredRequest): ServiceRequest {
  // Nobody has an open request whose technician has left.
  const staff = [...world.of(logins), ...(request.Status === 'open' ? [] : world.of(formerStaff))];
  const technician = staff.find(({ person_id }) => person_id === request.TechnicianId);
  return {
    ...request,
    ...(place ?? placeOf(world, request.ControlSystemId)),
    TechnicianName: technician ? `${technician.first_name} ${technician.last_name}` : ' ',
    TechnicianEmail: technician?.email ?? null,
    RequestCreatedByName: creator,
  };
}
