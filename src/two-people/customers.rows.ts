/*
 * Lists records that two people change at the same time. In each row `open` reads the record,
 * `theirs` and `mine` change different fields of it, `save` sends it and `seen` picks the values
 * to compare with `expected`, which holds both changes. The test of lost answers uses the same
 * rows, so `open` must also work again after a save.
 */
import { Customer } from '@/common/customers/customer';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { row } from './play';

async function openCustomer(): Promise<Customer> {
  const customer = new Customer({});
  await customer.get(2002);
  return customer;
}

export const rows = [
  row({
    what: 'customer',
    open: openCustomer,
    theirs: (customer) => (customer.city = 'Bend'),
    mine: (customer) => (customer.name = 'Main Lodge'),
    save: (customer) => customer.update(),
    seen: ({ name, city }) => [name, city],
    expected: ['Main Lodge', 'Bend'],
  }),
  row({
    what: 'service request',
    // The answer is a list, of which the first entry is the record.
    open: async () => (await ServiceRequestService.getDealerServiceRequest(741))[0],
    theirs: (request) => (request.TechnicianId = 31004),
    mine: (request) => (request.StartDate = '2027-03-01T12:00:00Z'),
    save: (request) => ServiceRequestService.addNotes(request),
    // Only the day is compared; the time of day may come back different.
    seen: ({ TechnicianId, StartDate }) => [TechnicianId, StartDate.slice(0, 10)],
    expected: [31004, '2027-03-01'],
  }),
  row({
    what: 'referral',
    open: async () => (await CustomerReferralsService.getCustomerReferral(741))[0],
    theirs: (referral) => (referral.ReferredToPhone = '5035550000'),
    mine: (referral) => (referral.Redeemed = true),
    save: CustomerReferralsService.changeCustomerReferral,
    seen: ({ ReferredToPhone, Redeemed }) => [ReferredToPhone, Redeemed],
    expected: ['5035550000', true],
  }),
];
