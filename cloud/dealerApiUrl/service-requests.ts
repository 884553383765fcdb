/*
 * Serves the service requests of a dealer: lists by dealer or technician, and reading, creating,
 * changing and deleting a single one. Routes that name a request by its id go through requestOf,
 * which finds it and tests the caller's right. Both writing routes pass the sent fields through
 * changed before anything is stored.
 */
import type { ServiceRequest } from '@/common/api/field-work';
import { notFound } from '../core/errors';
import { check, oneOf, required, applyFields } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { logins } from '../world/people/people';
import { describe, serviceRequests, type StoredRequest } from '../world/field-work/service-requests';

const service = routeGroup();
const PATH = '/api/v1/ServiceRequests';

/**
 * Requests of dealers that the caller does not see are left out silently, and if nothing remains
 * the answer is an empty array, not a 404.
 */
const answer = (call: Call, isWanted: (request: StoredRequest) => boolean) => {
  const { world, caller } = call.var;
  const own = world.of(serviceRequests).filter((request) => isWanted(request) && caller.sees(request.DealerId));
  return call.json(own.map((request) => describe(world, request)));
};

service.get(`${PATH}/dealers/:dealer`, (call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  call.var.caller.must('canViewServiceRequests', id);
  return answer(call, ({ DealerId }) => DealerId === id);
});

/** For their own requests technicians need only the right to view customers. */
function mustWorkOn({ var: { caller } }: Call, technician: StoredRequest['TechnicianId']): void {
  caller.must(technician === caller.login.person_id ? 'canViewCustomers' : 'canViewServiceRequests');
}

service.get(`${PATH}/technicians/:person`, (call) => {
  // Ids are compared with ===, so the text from the address must become a number first.
  const person = Number(call.req.param('person'));
  mustWorkOn(call, person);
  return answer(call, ({ TechnicianId }) => TechnicianId === person);
});

function requestOf(call: Call): StoredRequest {
  const request = call.var.world.of(serviceRequests).get(call.req.param('id'));
  // A request of an unseen dealer answers exactly like a missing one. Only after that is the right
  // tested, which may give another refusal.
  if (!request || !call.var.caller.sees(request.DealerId)) throw notFound();
  mustWorkOn(call, request.TechnicianId);
  return request;
}

/** Returns the request with the sent fields. The cloud itself sets the date of its end. */
function changed({ var: { world } }: Call, old: StoredRequest, sent: unknown): StoredRequest {
  // Works on a copy, so a failing check below leaves the stored request as it was.
  const request = applyFields({ ...old }, sent, [
    'Id',
    'DealerId',
    'ControlSystemId',
    'ClosedDate',
    'CompletedDate',
    'creator',
    'place',
  ]);
  request.TechnicianId ||= null;
  const isTheirs = (id: unknown) =>
    world.of(logins).find(({ person_id, accessible_type, accessible_id }) => {
      return person_id === id && accessible_type === 'Dealer' && accessible_id === old.DealerId;
    });
  // The present technician passes without a lookup, so a request stays editable after that person
  // has left the dealer. Nobody, as null, passes too.
  check(request, {
    TechnicianId: [(id) => id !== null && id !== old.TechnicianId && !isTheirs(id) && 'is nobody of this dealer'],
    Type: [oneOf('service', 'install')],
    Status: [oneOf('open', 'closed', 'completed')],
    StartDate: [required, (date) => Number.isNaN(Date.parse(String(date))) && 'is no date'],
  });
  const now = new Date(world.clock.now()).toISOString();
  // A request closed at 10:00 and saved again at 11:00 keeps 10:00. Reopening it sets the date to
  // null, and closing it once more takes the new time.
  request.ClosedDate = request.Status === 'closed' ? (old.ClosedDate ?? now) : null;
  request.CompletedDate = request.Status === 'completed' ? (old.CompletedDate ?? now) : null;
  return request;
}

service.get(`${PATH}/:id`, (call) => call.json(describe(call.var.world, requestOf(call))));
service.post(PATH, async (call) => {
  const { world, caller } = call.var;
  const sent = await bodyOf<ServiceRequest>(call);
  const system = caller.claimableSystem(sent.ControlSystemId);
  // The dealer follows from the system's customer and is not read from the body.
  const { dealer_id } = caller.customer(system.customer_id);
  caller.must('canViewServiceRequests', dealer_id);
  // Id 0 just completes the record for changed. It is dropped here, so add receives a request
  // without an id.
  const { Id: _, ...request } = changed(
    call,
    {
      Id: 0,
      DealerId: dealer_id,
      TechnicianId: null,
      ControlSystemId: system.id,
      Type: 'service',
      Status: 'open',
      StartDate: '',
      ClosedDate: null,
      CompletedDate: null,
      Notes: null,
      creator: `${caller.login.first_name} ${caller.login.last_name}`,
    },
    sent,
  );
  return call.json(describe(world, world.of(serviceRequests).add(request)), 201);
});
service.put(`${PATH}/:id`, async (call) => {
  const request = requestOf(call);
  // Relies on requestOf returning the stored object itself. The body is read and checked before
  // the assignment begins.
  Object.assign(request, changed(call, request, await bodyOf(call)));
  return call.json(describe(call.var.world, request));
});
service.delete(`${PATH}/:id`, (call) => {
  const { Id, DealerId } = requestOf(call);
  // For their own requests requestOf is content with canViewCustomers, but deleting takes this
  // right as well.
  call.var.caller.must('canViewServiceRequests', DealerId);
  call.var.world.of(serviceRequests).delete(Id);
  return call.json({});
});

export default service;
