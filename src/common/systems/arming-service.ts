import type { Id } from '@/common/api/odata';
import { JobService, type OnProgress } from '@/common/api/job-service';
import { type ArmedStatus, ArmingAPI } from '@/common/api/panels';

export interface ArmingRequest {
  system_id: Id;
  /** "1,2"; none: the whole system. */
  areas?: string;
  /** What to do with zones that stand open. */
  bad_zones?: 'refuse' | 'force' | 'bypass';
}

/** Arms and disarms a system, and tells how it stands. */
export const ArmingService = {
  async armSystem(request: ArmingRequest, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.armSystem({ ...request });
    return JobService.process(job.uuid, onProgress);
  },
  async disarmSystem(request: ArmingRequest, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.disarmSystem({ ...request });
    return JobService.process(job.uuid, onProgress);
  },
  /** With `useCache` the cloud may answer from what it knows, else it asks the panel. */
  async getArmedStatus(request: ArmingRequest, useCache: boolean, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.getArmedStatus({ ...request, cached: useCache });
    return (await JobService.processV1(job.uuid, onProgress)) as { readonly response: ArmedStatus };
  },
};
