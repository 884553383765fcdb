import type { SystemParams } from '@/common/systems/entering';
import type { FeatureRight, UpdatesRight } from './resolves';

// Reads the dealer, customer or system of a page before it opens. The code for it is loaded with the first such page.
const resolves = () => import('./resolves');
const systemResolves = () => import('./system-resolves');

export const dealer = { init: async (params: { dealer_id: string }) => (await resolves()).dealerInit(params) };
export const customer = {
  init: async (params: { dealer_id: string; customer_id: string }) => (await resolves()).customerInit(params),
};
export const appUser = { init: async (params: { customer_id: string }) => (await resolves()).appUserInit(params) };
/** Opens a page only if the user has all these rights. */
export const feature = (...rights: readonly FeatureRight[]) => ({
  init: async (params: { dealer_id: string }) => (await resolves()).featureInit(rights, params),
});
export const updates = (right: UpdatesRight) => ({
  init: async (params: { dealer_id: string }) => (await resolves()).featureInit([right], params),
});

/** The system, to be looked at or to be edited. */
export const viewed = { init: async (params: SystemParams) => (await systemResolves()).systemViewInit(params) };
export const edited = { init: async (params: SystemParams) => (await systemResolves()).systemEditInit(params) };
/** One of its cameras or recorders, to be edited. */
export const videoEdited = {
  init: async (params: SystemParams) => (await import('./video/resolves')).videoDeviceEditInit(params),
};
export const byRole = { role: async (params: SystemParams) => (await systemResolves()).roleInit(params) };
