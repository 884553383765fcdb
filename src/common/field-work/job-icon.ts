/*
 * Picks a service request's icon: a wrench for type `service`, otherwise a shield.
 */
import type { ServiceRequest } from '@/common/api/field-work';
import { mdiShieldOutline, mdiWrenchOutline } from '@quasar/extras/mdi-v7';

export const jobIcon = ({ Type }: Pick<ServiceRequest, 'Type'>): string =>
  Type === 'service' ? mdiWrenchOutline : mdiShieldOutline;
