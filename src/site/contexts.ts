import type { SystemParams } from '@/common/systems/entering';
import type { FeatureRight, UpdatesRight } from './resolves';

// What a page stands on loads before it opens. How, is fetched with the first page that needs it.
const resolves = () => import('./resolves');
const systemResolves = () => import('./system-resolves');

export const dealer = { init: async (params: { dealer_id: string }) => (await resolves()).dealerInit(params) };
export const customer = {
  init: async (params: { dealer_id: string; customer_id: string }) => (await resolves()).customerInit(params),
};
export const appUser = { init: async (params: { customer_id: string }) => (await resolves()).appUserInit(params) };
/** All of them must hold. */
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
