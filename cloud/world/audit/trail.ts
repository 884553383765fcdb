import type { World } from '../../core/world';
import type { KeptAudit } from './row';
import { seeds } from './seeds';

/** What was changed since the start. */
export const written = (): KeptAudit[] => [];

/** All that was ever changed. */
export const auditTrail = (world: World): KeptAudit[] => [...world.of(seeds), ...world.of(written)];
