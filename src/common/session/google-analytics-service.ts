/*
 * Sends screen views, page views and events to the analytics server as form-encoded text. `init`
 * must come first, as `hit` drops everything while there is no tracking id.
 */
import { send } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { service } from '@/common/lib/service';

const CLIENT = 'ga:clientId';

/** Reports which screens are used by whom. Never reports addresses, as these contain ids or a token. */
class Analytics {
  trackingId = '';
  private clientId = '';
  private userId?: number;

  init(trackingId: string): void {
    this.trackingId = trackingId;
    // The id of this browser, kept across visits. A new one is a random 32-bit number, a dot and
    // the current time in milliseconds.
    this.clientId = localStorage.getItem(CLIENT) || `${crypto.getRandomValues(new Uint32Array(1))[0]}.${Date.now()}`;
    localStorage.setItem(CLIENT, this.clientId);
  }

  setUserId(userId: number): void {
    this.userId = userId;
  }

  trackScreen(screenName: string, appName: string, appVersion: string): void {
    this.hit('screenview', { cd: screenName, an: appName, av: appVersion });
  }

  trackPage(page: string): void {
    // Paths must begin with a slash: "systems" is sent as "/systems".
    this.hit('pageview', { dp: page.startsWith('/') ? page : `/${page}` });
  }

  trackEvent(category: string, action: string, label: string): void {
    this.hit('event', { ec: category, ea: action, el: label });
  }

  private hit(t: string, fields: Record<string, string>): void {
    if (!this.trackingId) return;
    // `uid` is left out until `setUserId` has been called.
    const who = { v: '1', tid: this.trackingId, cid: this.clientId, ...(this.userId && { uid: `${this.userId}` }) };
    send({
      method: 'POST',
      url: `${PROPS.analyticsUrl}/collect`,
      body: new URLSearchParams({ ...who, t, ...fields }).toString(),
      headers: { 'Content-Type': 'text/plain' },
    }).catch(() => {}); // failures don't matter to the user
  }
}

export const GoogleAnalyticsService = service(Analytics);
