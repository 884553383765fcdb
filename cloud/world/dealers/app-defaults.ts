import type { AppUserDefaults, ServicesDefaults } from '@/common/api/templates';
import { noServices, servicesOf } from '../systems/services';

/** The services that the end-user app has in new systems, by dealer. */
export const servicesDefaults = () =>
  new Map<number, ServicesDefaults>([
    [741, { ...servicesOf('S v12'), geofencing_enabled: true, id: 1, dealer_id: 741 }],
  ]);
/** The settings of new users of the end-user app, by dealer. */
export const appUserDefaults = () => new Map<number, AppUserDefaults>();

export const blankServices = (dealer_id: number): ServicesDefaults => ({ ...noServices(), dealer_id });
export const blankAppUser = (dealer_id: number): Omit<AppUserDefaults, 'id'> => ({
  dealer_id,
  email_clips: false,
  reports_enabled: false,
});
