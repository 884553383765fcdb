import type { World } from '../../core/world';
import type { Job } from '../../jobs/jobs';
import type { StoredAudit } from './row';
import { seeds } from './seeds';

interface Written {
  readonly row: StoredAudit;
  /** The job that makes the change, if it needs the panel. */
  readonly job?: Job;
}

/** The changes since the start. */
export const written = (): Written[] => [];

/** All changes ever made, without those that a panel has refused. */
export const auditTrail = (world: World): StoredAudit[] => [
  ...world.of(seeds),
  ...world.of(written).flatMap(({ row, job }) => (job?.status === 'error' ? [] : [row])),
];
