import { PROPS } from '@/common/config/props';
import { device } from '@/common/device/device';
import { UserService } from '@/common/session/user-service';

export type SitePage = 'programming_full' | 'com' | 'programming-print';

/**
 * The address of a page of the site that programs this panel, with the session of this phone. Browsers don't send the
 * part after the "#" to a server, and the site removes the session from the address as soon as it runs. But the browser
 * keeps the address in its list of visited pages: whoever opens it there is signed in, until the cloud ends the session.
 * This address must not be logged.
 */
function siteAddress(page: SitePage): string {
  const { customer_id, control_system_id, panel_id, user, auth_token } = UserService;
  const session = `email=${encodeURIComponent(user?.email ?? '')}&auth_token=${encodeURIComponent(auth_token ?? '')}`;
  return `${PROPS.tradewellUrl}/#/app/customers/${customer_id}/control_systems/${control_system_id}/panels/${panel_id}/programming/${page}?headless=true&${session}`;
}

export const handOver = (page: SitePage): Promise<void> => device.openBrowser(siteAddress(page));
