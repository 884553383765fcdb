/**
 * Shows one of the console's lists as a table and asks the server for it again every two seconds,
 * while the forms of the page post changes to the cloud. `shown` names the chosen list and is
 * written to the address's hash, so a reload opens the same tab. `refresh` fetches that list as
 * text and passes it to `draw` if it differs from `last`. Clicks on tabs and submitted forms call
 * `refresh` too, so that their effect shows without waiting for the timer.
 */
const table = document.querySelector('table');
const tabs = [...document.querySelectorAll('[data-list]')];
const panel = document.getElementById('panel');
let shown = location.hash.slice(1) || 'log';

/** Mails may be weeks old, so their time includes the date. */
const DAY_AND_TIME = { weekday: 'short', day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' };

/** Creates an element with a text. Texts from callers must never be used as markup. */
function element(name, text, isBad = false) {
  const made = document.createElement(name);
  made.textContent = text;
  if (isBad) made.className = 'bad';
  return made;
}

/**
 * The text depends on the column's name, and for `at` also on the list shown. Reading `shown` here
 * works because `refresh` draws right after checking that it is still the list it fetched.
 */
function toText(name, value) {
  if (value === null || value === undefined) return '';
  if (name === 'at' && shown === 'outbox') return new Date(value).toLocaleString('en-GB', DAY_AND_TIME);
  if (name === 'at') return new Date(value).toLocaleTimeString('en-GB');
  if (name === 'path') return value.replace('/cloud/', '');
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/** Creates a cell of a table. Files of mails become links that open in a new tab. */
function cell(name, value, isBad) {
  const made = element('td', value?.href ? '' : toText(name, value), isBad);
  if (value?.href) {
    const link = element('a', value.name);
    Object.assign(link, { href: value.href, target: '_blank' });
    made.append(link);
  }
  return made;
}

function draw(rows) {
  // Rows may differ in their fields, so the columns are the union of their keys in order of first
  // appearance: rows with a, b and b, c give a, b, c.
  const names = [...new Set(rows.flatMap(Object.keys))];
  const head = document.createElement('tr');
  head.append(...names.map((name) => element('th', name)));
  const lines = rows.map((row) => {
    const line = document.createElement('tr');
    const isBad = (name) => name === 'status' && (row.status >= 400 || row.status === 0);
    line.append(...names.map((name) => cell(name, row[name], isBad(name))));
    return line;
  });
  table.replaceChildren(...(rows.length ? [head, ...lines] : [element('caption', 'Nothing yet.')]));
}

let last = '';
async function refresh() {
  const list = shown;
  for (const tab of tabs) tab.setAttribute('aria-current', String(tab.dataset.list === list));
  panel.hidden = list !== 'memory';
  // If the request itself fails, an empty list takes its place, and the table says that there is
  // nothing yet.
  const text = await fetch(`/cloud/console/${list}?panel=${encodeURIComponent(panel.value)}`).then(
    (answer) => answer.text(),
    () => '[]',
  );
  // Another tab may have been chosen during the fetch, and its rows must not be replaced by this
  // late answer.
  if (list !== shown || text === last) return;
  last = text;
  draw(JSON.parse(text));
}
for (const tab of tabs)
  tab.addEventListener('click', () => {
    shown = tab.dataset.list;
    history.replaceState(null, '', `#${shown}`);
    void refresh();
  });
setInterval(refresh, 2000);
void refresh();

/**
 * An empty control gives undefined, which `JSON.stringify` leaves out of the body, but an
 * unchecked box is sent as false. Malformed JSON throws, and the submit handler shows the message.
 */
function valueOf({ type, checked, value, dataset }) {
  if (type === 'checkbox') return checked;
  if (!value) return undefined;
  return dataset.kind === 'json' ? JSON.parse(value) : value;
}

async function turn(form) {
  const fields = [...form.querySelectorAll('[name]')].map((control) => [control.name, valueOf(control)]);
  const answer = await fetch(`/cloud/console/${form.dataset.switch}`, {
    method: 'POST',
    body: JSON.stringify(Object.fromEntries(fields)),
  });
  if (answer.ok) return 'Done';
  const { error, errors = {} } = await answer.json();
  // The handler shows this message in the form: `{ name: ['is missing', 'is short'] }` becomes
  // "name is missing, is short".
  throw new Error(
    error ??
      Object.entries(errors)
        .map(([name, texts]) => `${name} ${texts.join(', ')}`)
        .join('; '),
  );
}
for (const form of document.querySelectorAll('form'))
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const told = form.querySelector('output');
    told.className = '';
    told.textContent = '…';
    try {
      told.textContent = await turn(form);
    } catch (failure) {
      told.className = 'bad';
      told.textContent = failure.message;
    }
    void refresh();
  });
