import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { dropStoredDrafts, storeDrafts } from '@/common/session/new-version';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';

type Edit = 'app.dealer.store_edit' | 'app.dealer.salesapp_edit' | 'app.dealer.ondemand_settings_edit';

/** Leads to the page of the payment service, which replaces the whole window, and back. Unsaved text is kept. */
export function usePaymentAccount(edit: Edit) {
  const states = useStates();
  const { dealer_id, stripe_success } = useParams<{ dealer_id: string; stripe_success?: string }>();
  const isLeft = lastRun()();

  return {
    /** Only leaves if the service answers: if it is out of order, nothing would lead back from it. */
    async leave(): Promise<void> {
      const asking = CompanyStoreService.getStripeConnectedStatus(dealer_id);
      await named('The Stripe account could not be connected', asking);
      if (isLeft()) return;
      const back = new URL(states.href(edit, { dealer_id, stripe_success: 'true' }), location.href).href;
      await storeDrafts(back).catch(log.debug); // then the browser warns about unsaved text
      // The browser may revive this page if the user goes back from there.
      addEventListener('pageshow', dropStoredDrafts, { once: true });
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
