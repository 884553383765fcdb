import { html } from 'hono/html';
import { notFound } from '../core/errors';
import { family } from '../access/service';
import { buildWithNotes } from '../world/systems/updates';

const service = family();

service.get('/releases/:build', (call) => {
  const build = buildWithNotes(call.req.param('build'));
  if (!build) throw notFound();
  const title = `Version ${build.version}${build.modifier ?? ''} (${build.date.replaceAll('-', '/')})`;
  return call.html(
    html`<!doctype html>
      <html lang="en">
        <meta name="viewport" content="width=device-width" />
        <title>${title}</title>
        <style>
          body {
            font: 17px/1.5 system-ui;
            max-width: 40em;
            margin: auto;
            padding: 16px;
          }
        </style>
        <h1>${title}</h1>
        <ul>
          <li>The panel reconnects faster after the network was away.</li>
          <li>Schedules keep their times when the clock changes.</li>
        </ul>
      </html>`,
  );
});

export default service;
