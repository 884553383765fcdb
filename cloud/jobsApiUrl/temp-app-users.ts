/*
 * Lets staff of a dealer see a system as its customer does, through a login that is deleted after
 * a number of hours. The request only checks the rights and starts a job. When the job takes
 * effect, it creates the login, records it under the Id of the job group and plans its deletion.
 * The caller asks for the status with that Id.
 */
import { HOUR } from '@/common/lib/time-spans';
import type { TempAppUserBody, TempAppUserStatus } from '@/common/api/people';
import { createLogin, deleteLogin } from '../access/accounts';
import { notFound } from '../core/errors';
import { jobGroups } from '../jobs/job-groups';
import { startSingleJob } from '../jobs/single-job';
import { between, check, required } from '../core/records';
import { bodyOf, routeGroup } from '../access/service';
import { logins } from '../world/people/people';
import { NO_GRANTS } from '../world/people/permissions';
import { temporaryLogins } from '../world/people/temporary-logins';

const service = routeGroup();

/**
 * Built from the keys of the empty grants, so a permission added there is granted here, too.
 */
const EVERYTHING = Object.fromEntries(Object.keys(NO_GRANTS).map((grant) => [grant, true]));

/**
 * Creates a temporary login with which the caller sees one system as its customer does. The session says who the caller
 * is, not the sent record.
 */
service.post('/api/v1/TempAppUser/Create', async (call) => {
  const { world, caller } = call.var;
  const { PanelId, HoursTillDestruction } = await bodyOf<TempAppUserBody>(call);
  // The range goes from 36 seconds to 30 days.
  check({ HoursTillDestruction }, { HoursTillDestruction: [required, between(0.01, 720)] });
  const system = caller.system(PanelId);
  const customer = caller.customer(system.customer_id);
  caller.must('canCreateTempDealerCustomerUser', customer.dealer_id);

  function effect(): void {
    const { id } = createLogin(
      world,
      caller,
      { accessible_type: 'Customer', accessible_id: customer.id },
      {
        person_id: caller.login.person_id,
        role: 'admin',
        user_permissions_attributes: [{ panel_id: system.id, ...EVERYTHING }],
      },
    );
    const end = world.clock.now() + Number(HoursTillDestruction) * HOUR;
    // The group is declared below this function, so the job must not take effect before
    // startSingleJob has returned.
    world.of(temporaryLogins).set(group.Id, { TempAppUserId: id, DestructionTime: new Date(end).toISOString() });
    world.clock.at(end, () => {
      // The login may have been deleted by hand in the meantime.
      const login = world.of(logins).get(id);
      if (login) deleteLogin(world, login);
    });
  }
  const group = startSingleJob(call.var, 'CREATE_TEMP_APP_USER', system, { seconds: 4, effect }, null);
  return call.json(group);
});

service.get('/api/v1/TempAppUser/Status/:group', (call) => {
  const { world, caller } = call.var;
  const group = world.of(jobGroups).get(call.req.param('group'));
  // An unknown group has no UserId, so it gets the same answer as a group of somebody else.
  if (group?.UserId !== caller.login.id) throw notFound();
  return call.json({
    CreateJobStatus: group.SchedulerJobs[0].JobStatus,
    DestroyJobData: world.of(temporaryLogins).get(group.Id),
  } satisfies TempAppUserStatus);
});

export default service;
