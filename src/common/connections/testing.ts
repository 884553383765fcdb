import { PROPS } from '@/common/config/props';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { onTestFinished } from 'vitest';
// Compiled before a test waits for them.
import './confirm.phone.vue';
import './confirm.site.vue';
import './progress.phone.vue';
import './progress.site.vue';

/** From now on, somebody says yes to whatever is asked, like whether to connect a panel. */
export function agreeToAll(): void {
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  const page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  const answering = setInterval(() => {
    for (const button of document.querySelectorAll<HTMLButtonElement>('.q-dialog button'))
      if (/^(Yes|Close|Send Again)$/.test(button.textContent)) button.click();
  }, 10);
  onTestFinished(() => {
    clearInterval(answering);
    page.unmount();
  });
}
