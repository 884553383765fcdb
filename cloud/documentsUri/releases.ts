/*
 * Shows the release notes of a build that buildWithNotes finds, or else gives a 404. Only the
 * title depends on the build.
 */
import { html } from 'hono/html';
import { notFound } from '../core/errors';
import { page } from '../core/page';
import { routeGroup } from '../access/service';
import { buildWithNotes } from '../world/systems/updates';

const service = routeGroup();

service.get('/releases/:build', (call) => {
  const build = buildWithNotes(call.req.param('build'));
  if (!build) throw notFound();
  // A build without a modifier shows its bare version, and the dashes of the date become slashes.
  const title = `Version ${build.version}${build.modifier ?? ''} (${build.date.replaceAll('-', '/')})`;
  return call.html(
    page(
      title,
      html`<ul>
        <li>The panel reconnects faster after the network was away.</li>
        <li>Schedules keep their times when the clock changes.</li>
      </ul>`,
    ),
  );
});

export default service;
