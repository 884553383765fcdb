/*
 * Lets a person choose a new password through a link that carries a key. The GET shows the form
 * and the POST stores the password, and both first turn the key into a person through `begun`,
 * which refuses with 410 if that fails.
 */
import { html } from 'hono/html';
import { setPassword } from '../access/accounts';
import { personOfKey } from '../access/password-links';
import { type Call, routeGroup, formOf } from '../access/service';
import { refuse } from '../core/errors';
import { page } from '../core/page';

const service = routeGroup();

const pageOf = (call: Call, content: unknown) => call.html(page('Your password', content));

/**
 * Called again when the form is sent, because the link may have been used or become too old while
 * the page was open. The form names no action, so the browser posts to the same address and the
 * key comes along.
 */
function begun(call: Call) {
  const person = personOfKey(call.var.world, call.req.query('key') ?? '');
  if (!person) throw refuse(410, 'This link was used or is too old. Ask for another one on the sign-in page.');
  return person;
}

/** The page for a new password, to which the link in a mail leads. */
service.get('/password', (call) => {
  begun(call);
  return pageOf(
    call,
    html`<form method="post">
      <p><label for="password">New password, at least 8 characters</label></p>
      <input id="password" name="password" type="password" minlength="8" required autocomplete="new-password" />
      <button>Save</button>
    </form>`,
  );
});

service.post('/password', async (call) => {
  const person = begun(call);
  setPassword(call.var.world, person, (await formOf(call)).password);
  return pageOf(
    call,
    html`<p>It is saved. Sign in to <a href="/site/">Tradewell</a> or <a href="/phone/">Fieldkit</a>.</p>`,
  );
});

export default service;
