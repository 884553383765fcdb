import { tabStore } from '@/common/device/tab-store';
import { fromText, toText } from '@/common/lib/as-text';
import { lastRun } from '@/common/lib/last-run';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import {
  collectDrafts,
  dropDraftsWithScreen,
  type NotedPlace,
  noteDraftsStored,
  restoreDrafts,
} from '@/common/ui/leaving';

type Edit = 'app.dealer.store_edit' | 'app.dealer.salesapp_edit' | 'app.dealer.ondemand_settings_edit';

/** Leads to the page of the payment service, which replaces the whole window, and back. Unsaved text is kept. */
export function usePaymentAccount(edit: Edit) {
  const states = useStates();
  const { dealer_id, stripe_success } = useParams<{ dealer_id: string; stripe_success?: string }>();
  const isLeft = lastRun()();

  const key = `typed in ${edit} ${dealer_id}`;
  const typed = tabStore.get(key);
  function forget(): void {
    tabStore.drop(key);
    noteDraftsStored(false);
  }
  if (typed) {
    forget();
    restoreDrafts(fromText(typed) as NotedPlace['typed']);
    dropDraftsWithScreen();
  }
  return {
    /** Only leaves if the service answers: if it is out of order, nothing would lead back from it. */
    async leave(): Promise<void> {
      const asking = CompanyStoreService.getStripeConnectedStatus(dealer_id);
      await named('The Stripe account could not be connected', asking);
      if (isLeft()) return;
      tabStore.set(key, toText([...collectDrafts()]));
      noteDraftsStored(true);
      // The browser may revive this page if the user goes back from there.
      addEventListener('pageshow', forget, { once: true });
      const back = new URL(states.href(edit, { dealer_id, stripe_success: 'true' }), location.href).href;
      location.assign(CompanyStoreService.getStripeURI(back));
    },
    /** Called after the return. The address is the same whether an account was connected or not. */
    async greet(isConnected: boolean | undefined): Promise<void> {
      if (!stripe_success || isLeft()) return;
      if (isConnected) alerts.push({ type: 'success', text: 'Stripe Account Connected!' });
      await states.rename({ stripe_success: '' });
    },
  };
}
