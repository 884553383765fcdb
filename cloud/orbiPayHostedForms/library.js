// The payment processor's script for the dealer's page. Numbers are typed in a frame of the processor, so the page
// never sees them.
(() => {
  const base = new URL('.', document.currentScript.src);
  const settings = {};
  const set = (name) => (value) => {
    settings[name] = value;
  };
  globalThis.OrbipayCheckoutSimple = {
    setClientKey: set('client_key'),
    setCustomerReference: set('customer'),
    setCustomerAccountReference: set('account'),
    setIdCustomer: set('id_customer'),
    setApiEvent: set('event'),
  };

  let frame;
  function open() {
    frame = document.createElement('iframe');
    frame.title = 'Payment method';
    frame.sandbox = 'allow-forms allow-scripts';
    frame.src = new URL(`form?${new URLSearchParams(settings)}`, base);
    frame.style = 'width:100%;height:360px;border:0';
    document.getElementById('orbipay-checkout-iframe-div').replaceChildren(frame);
  }

  /** Submits the form of the page, together with the processor's answer. */
  function send(fields) {
    const form = document.getElementById('orbipay-checkout-form');
    for (const [name, value] of Object.entries(fields))
      form.append(Object.assign(document.createElement('input'), { type: 'hidden', name, value }));
    HTMLFormElement.prototype.submit.call(form);
  }

  document.addEventListener('click', ({ target }) => {
    if (target.closest?.('#orbipay-checkout-button')) open();
  });
  addEventListener('message', ({ source, data }) => {
    if (frame && source === frame.contentWindow) send(data);
  });
})();
