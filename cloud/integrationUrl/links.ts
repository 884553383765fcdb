import type { Integration, IntegrationPreference } from '@/common/api/vendors';
import type { Call } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { integrations } from '../world/dealers/integrations';

/**
 * The integration of a dealer, if the caller may see it. If it is switched off, only the maker's administrators may.
 */
export function linkOf({ var: { world, caller } }: Call, id: unknown): Integration {
  const link = world.of(integrations).get(id);
  if (!link || !caller.sees(link.DealerId)) throw notFound();
  caller.must('canViewIntegrations', link.DealerId);
  if (!link.Active && !caller.isMakerAdmin) throw refuse(403, 'This integration is switched off.');
  return link;
}

/**
 * Credentials never leave the cloud. This placeholder is sent instead. It is no valid Base64, so nobody can type it by
 * chance.
 */
const PLACEHOLDER = /^stored:(\d+)$/;
export const isPlaceholder = (token: unknown): boolean => PLACEHOLDER.test(String(token));

export const withoutToken = (preference: IntegrationPreference): IntegrationPreference => ({
  ...preference,
  SedonaApiAuthToken: preference.SedonaApiAuthToken && `stored:${preference.IntegrationId}`,
});

/** The id of the integration whose stored credentials a placeholder stands for. */
export const linkOfPlaceholder = (token: string): string | undefined => PLACEHOLDER.exec(token)?.[1];
