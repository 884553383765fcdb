import type { Integration, IntegrationPreference } from '@/common/api/vendors';
import type { Call } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { integrations } from '../world/dealers/integrations';

/** The link of a dealer, for who may look at it. One that is off is the maker's alone. */
export function linkOf({ var: { world, caller } }: Call, id: unknown): Integration {
  const link = world.of(integrations).get(id);
  if (!link || !caller.sees(link.DealerId)) throw notFound();
  caller.must('canViewIntegrations', link.DealerId);
  if (!link.Active && !caller.isMakerAdmin) throw refuse(403, 'This integration is switched off.');
  return link;
}

/** Credentials never leave the cloud: this goes out in their place. It is no Base64, so nobody types it. */
const KEPT = /^stored:(\d+)$/;
export const isKept = (token: unknown): boolean => KEPT.test(String(token));

export const withoutToken = (preference: IntegrationPreference): IntegrationPreference => ({
  ...preference,
  SedonaApiAuthToken: preference.SedonaApiAuthToken && `stored:${preference.IntegrationId}`,
});

/** The link whose credentials are meant. */
export const linkKeptBy = (token: string): string | undefined => KEPT.exec(token)?.[1];
