import type { World } from '../../core/world';
import type { Job } from '../../jobs/jobs';
import type { KeptAudit } from './row';
import { seeds } from './seeds';

interface Written {
  readonly row: KeptAudit;
  /** What brings the change about, where a panel has a say in it. */
  readonly job?: Job;
}

/** What was changed since the start. */
export const written = (): Written[] => [];

/** All that was ever changed. What a panel refused was not. */
export const auditTrail = (world: World): KeptAudit[] => [
  ...world.of(seeds),
  ...world.of(written).flatMap(({ row, job }) => (job?.status === 'error' ? [] : [row])),
];
