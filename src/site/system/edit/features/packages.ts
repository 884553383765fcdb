/*
 * Describes the feature packages and picks the three that can be chosen. Their offers build on
 * each other: MANAGEMENT contains SECURITY, and both premium variants contain MANAGEMENT, so an
 * entry added to SECURITY appears in all packages.
 */
import type { FeaturePackage } from '@/common/systems/editor/app-services';

interface Package {
  readonly name: Exclude<FeaturePackage, 'none'>;
  readonly title: string;
  readonly about: string;
  readonly offers: readonly string[];
}

const SECURITY = ['Arming & Disarming', 'Push Notifications', 'Event History'];
const MANAGEMENT = [...SECURITY, 'Users Code Management', 'Schedules Management', 'Geofencing'];

const BASIC: Package = { name: 'basic', title: 'Arming', about: 'Security', offers: SECURITY };
const STANDARD: Package = {
  name: 'standard',
  title: 'Standard',
  about: 'Security & Management',
  offers: MANAGEMENT,
};
/**
 * Has the same name as WITH_DOORS. packagesOf returns just one of the two, which keeps the names
 * within its list unique.
 */
const WITH_DOORBELL: Package = {
  name: 'premium',
  title: 'Standard + Video Doorbell',
  about: 'Security, Management & Doorbell',
  offers: [...MANAGEMENT, 'Doorbell'],
};
const WITH_DOORS: Package = {
  name: 'premium',
  title: 'Hearthview Access',
  about: 'Security & Access Control',
  offers: [...MANAGEMENT, 'Door Control', 'Advanced Reports'],
};

/** The packages to choose from for the customer's app. */
export const packagesOf = (isPremiumWithDoorbell: boolean): readonly Package[] => [
  BASIC,
  STANDARD,
  isPremiumWithDoorbell ? WITH_DOORBELL : WITH_DOORS,
];
