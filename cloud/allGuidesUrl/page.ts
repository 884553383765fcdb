/*
 * Serves a page that links to each guide in the `GUIDES` map, with the map's key as the file name
 * and the guide's title as the text.
 */
import { html } from 'hono/html';
import { routeGroup } from '../access/service';
import { page } from '../core/page';
import { GUIDES } from '../documentsUri/guides';

const service = routeGroup();

service.get('/guides', (call) => {
  const guides = [...GUIDES].map(([file, { title }]) => html`<li><a href="../documentsUri/${file}">${title}</a></li>`);
  return call.html(
    page(
      'All Guides',
      html`<ul>
        ${guides}
      </ul>`,
    ),
  );
});

export default service;
