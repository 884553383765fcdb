/*
 * Serves the console: one page with a form for each switch, and the JSON lists that show what
 * happened in the world. The page is built on the server from switches and LISTS, with page.js and
 * page.css put into it as text. Four of the lists are answered as reversed copies, so the world's
 * own order stays as it is.
 */
import { html, raw } from 'hono/html';
import { calls } from '../core/calls';
import { notFound } from '../core/errors';
import { openFile, outbox, usage } from '../core/outbox';
import { routeGroup } from '../access/service';
import { type Kind, switches } from '../core/switches';
import { conceptsOf, type ProgrammedConcept } from '../panels/definitions';
import { panelOf } from '../panels/panels';
import { ledger } from '../world/billing/payments';
import { keypads } from '../world/panels/keypads';
import script from './page.js?raw';
import style from './page.css?raw';

const service = routeGroup();

service.get('/log', (call) => call.json(call.var.world.of(calls).list()));
service.get('/outbox', (call) => {
  // place is the index in the unreversed outbox, so a link stays right as later mails are added.
  // Of three mails, the last is shown first and links to place 2. The file itself stays out of the
  // list.
  const mails = call.var.world.of(outbox).map(({ file, ...mail }, place) => ({
    ...mail,
    ...(file && { file: { name: file.name, href: `/cloud/console/outbox/${place}` } }),
  }));
  return call.json(mails.toReversed());
});
service.get('/outbox/:place', async (call) => {
  // A place that is no number, one past the end and a mail without a file all end in the same 404.
  const file = call.var.world.of(outbox)[Number(call.req.param('place'))]?.file;
  if (!file) throw notFound();
  return openFile(file);
});
service.get('/ledger', (call) => call.json(ledger(call.var.world).toReversed()));
service.get('/keypads', (call) => call.json([...call.var.world.of(keypads).values()].toReversed()));
service.get('/analytics', (call) => call.json(call.var.world.of(usage).toReversed()));
/** The programming that a panel itself has stored, which may differ from the cloud's copy. */
service.get('/memory', (call) => {
  const own = panelOf(call.var.world, call.req.query('panel'))?.own;
  if (!own) return call.json([]);
  const concepts = Object.keys(conceptsOf(own.kind)) as ProgrammedConcept[];
  // A concept is held either as one record or as a list, and flat() makes rows of both. number is
  // lifted out of the fields to stand beside them.
  return call.json(
    concepts.flatMap((concept) =>
      [own.record(concept) ?? own.list(concept)].flat().map(({ number, ...fields }) => ({ concept, number, fields })),
    ),
  );
});

/**
 * The keys are the paths of the routes above, so a new list needs both an entry here and a route.
 */
const LISTS = {
  log: 'Calls',
  outbox: 'Mails',
  ledger: 'Payments',
  analytics: 'Usage',
  keypads: 'Keypads',
  memory: "Panel's memory",
};

/**
 * After the two special kinds, a string that is left means a number or plain text; what isn't a
 * string is a list of words to choose from.
 */
function control(name: string, kind: Kind) {
  if (kind === 'yes or no') return html`<input type="checkbox" name="${name}" data-kind="${kind}" />`;
  if (kind === 'json')
    return html`<textarea name="${name}" data-kind="${kind}" rows="2" placeholder="JSON"></textarea>`;
  if (typeof kind === 'string')
    return html`<input
      name="${name}"
      data-kind="${kind}"
      inputmode="${kind === 'number' ? 'decimal' : 'text'}"
      autocomplete="off"
    />`;
  return html`<select name="${name}" data-kind="text">
    ${kind.map((word) => html`<option>${word}</option>`)}
  </select>`;
}

/**
 * Details with a shared name form a group in which the browser keeps one open at a time.
 */
const card = (name: string, about = '', fields: Record<string, Kind> = {}) =>
  html`<details name="switches">
    <summary><b>${name}</b> ${about}</summary>
    <form data-switch="${name}">
      ${Object.entries(fields).map(([field, kind]) => html`<label><span>${field}</span>${control(field, kind)}</label>`)}
      <footer><output></output><button>${name === 'reset' ? 'Start anew' : 'Turn'}</button></footer>
    </form>
  </details>`;

// switches is read on each request, so those added after this module was loaded appear as well.
// The style and script need raw(), as html escapes quotes and angle brackets, which would break
// them.
service.get('/', (call) =>
  call.html(
    html`<!doctype html>
      <html lang="en">
        <head>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width" />
          <title>Console of the stand-in cloud</title>
          <link rel="icon" href="data:," />
          <style>
            ${raw(style)}
          </style>
        </head>
        <body>
          <header>
            <h1>Stand-in cloud</h1>
            <p>
              <time>${new Date(call.var.world.clock.now()).toLocaleString('en-US')}</time> · callers come from
              ${call.var.world.visitor} · <a href="/phone/">Fieldkit</a> · <a href="/site/">Tradewell</a>
            </p>
          </header>
          <main>
            <section class="switches" aria-label="Switches">
              ${card('reset', 'The world as it was at the start.')}
              ${Object.entries(switches).map(([name, { about, fields }]) => card(name, about, fields))}
            </section>
            <section class="lists" aria-label="What happened">
              <nav>
                ${Object.entries(LISTS).map(([name, title]) => html`<button data-list="${name}">${title}</button>`)}
                <input id="panel" value="5001" inputmode="numeric" aria-label="Panel" hidden />
              </nav>
              <div class="scroll"><table></table></div>
            </section>
          </main>
          <script type="module">
            ${raw(script)};
          </script>
        </body>
      </html>`,
  ),
);

export default service;
