import { lastRun } from '@/common/lib/last-run';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { mayEnd } from '@/common/ui/leaving';

type Edit = 'app.dealer.store_edit' | 'app.dealer.salesapp_edit' | 'app.dealer.ondemand_settings_edit';

/** The way to the payment service and back. The whole window takes it. */
export function usePaymentAccount(edit: Edit) {
  const states = useStates();
  const { dealer_id, stripe_success } = useParams<{ dealer_id: string; stripe_success?: string }>();
  const isLeft = lastRun()();
  return {
    /** Nothing leads back from a service in trouble: then one stays, and is told. */
    async leave(): Promise<void> {
      const asking = CompanyStoreService.getStripeConnectedStatus(dealer_id);
      await named('The Stripe account could not be connected', asking);
      if (isLeft() || !(await mayEnd())) return;
      const back = new URL(states.href(edit, { dealer_id, stripe_success: 'true' }), location.href).href;
      location.assign(CompanyStoreService.getStripeURI(back));
    },
    /** One comes back the same way whether an account was connected or not. */
    async greet(isConnected: boolean | undefined): Promise<void> {
      if (!stripe_success || isLeft()) return;
      if (isConnected) alerts.push({ type: 'success', text: 'Stripe Account Connected!' });
      await states.rename({ stripe_success: '' });
    },
  };
}
