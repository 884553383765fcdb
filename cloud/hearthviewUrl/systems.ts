/*
 * Shows a signed-in user one system, with what the login may do there and until when. The login
 * comes from the token in the address, then a permission row must link it to the system. Every
 * outcome, refusals included, is sent through answer, so the header set there is on all of them.
 */
import type { Grants } from '@/common/api/people';
import { date } from '@/common/filters/dates';
import { html } from 'hono/html';
import { type Call, routeGroup } from '../access/service';
import { loginOf } from '../access/sessions';
import { page } from '../core/page';
import { customers } from '../world/people/customers';
import { permissions } from '../world/people/permissions';
import { temporaryLogins } from '../world/people/temporary-logins';
import { systems } from '../world/systems/systems';

const service = routeGroup();

/**
 * A grant without words here doesn't compile. The page lists them in this order.
 */
const GRANTS: Readonly<Record<keyof Grants, string>> = {
  arming_enabled: 'Arm and disarm',
  remote_panic_police_enabled: 'Call the police',
  remote_panic_fire_enabled: 'Call the fire brigade',
  remote_panic_emergency_enabled: 'Call an ambulance',
  multi_panel_user_codes_enabled: 'Change user codes',
  view_stored_user_codes: 'See stored user codes',
  multi_panel_profiles_enabled: 'Change profiles',
  multi_panel_schedules_enabled: 'Change schedules',
  reports_enabled: 'Read reports',
};

async function answer(call: Call, status: 200 | 401 | 403, title: string, content: unknown) {
  // The address contains the token, so other pages must not learn it.
  call.header('Referrer-Policy', 'no-referrer');
  return call.html(await page(`${title} - Hearthview`, content), status);
}

/** A simple page in place of the end-user app. It shows a system to its customer. */
service.get('/systems/:system', (call) => {
  const { world } = call.var;
  const login = loginOf(world, call.req.query('auth_token'));
  if (!login) return answer(call, 401, 'Please sign in', 'This login is unknown, or it has ended.');

  const system = world.of(systems).get(call.req.param('system'));
  const granted = world.of(permissions).find((row) => row.user_id === login.id && row.panel_id === system?.id);
  // An unknown system and one without a permission give the same answer, so a login can't find out
  // which systems exist.
  if (!system || !granted) return answer(call, 403, 'Not your system', 'This login may not use the system.');

  // The keys of GRANTS are also the fields of the permission row; those that are off are left out.
  const may = Object.entries(GRANTS).filter(([name]) => granted[name as keyof Grants]);
  // Undefined for a login that isn't temporary, and html then prints nothing in place of the end
  // date.
  const end = [...world.of(temporaryLogins).values()].find(({ TempAppUserId }) => TempAppUserId === login.id);
  return answer(
    call,
    200,
    system.name!,
    html`<p>
        ${login.first_name} ${login.last_name}, for ${world.of(customers).get(system.customer_id)?.name}
        ${end && html`<br />Until ${date(end.DestructionTime, 'medium')}`}
      </p>
      <h2>What you may do here</h2>
      <ul>
        ${may.map(([, words]) => html`<li>${words}</li>`)}
      </ul>`,
  );
});

export default service;
