import { html } from 'hono/html';
import { family } from '../access/service';
import { GUIDES } from '../documentsUri/guides';

const service = family();

service.get('/guides', (call) =>
  call.html(
    html`<!doctype html>
      <html lang="en">
        <meta name="viewport" content="width=device-width" />
        <title>All Guides</title>
        <style>
          body {
            font: 17px/1.5 system-ui;
            max-width: 40em;
            margin: auto;
            padding: 16px;
          }
          li {
            margin: 12px 0;
          }
        </style>
        <h1>All Guides</h1>
        <ul>
          ${[...GUIDES].map(([file, { title }]) => html`<li><a href="../documentsUri/${file}">${title}</a></li>`)}
        </ul>
      </html>`,
  ),
);

export default service;
