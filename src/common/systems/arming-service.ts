import type { Id } from '@/common/api/odata';
import { JobService, type OnProgress } from '@/common/api/job-service';
import { type ArmedStatus, ArmingAPI } from '@/common/api/panels';

export interface ArmingRequest {
  system_id: Id;
  /** Area numbers like "1,2". By default the whole system. */
  areas?: string;
  /** What to do with open zones. */
  bad_zones?: 'refuse' | 'force' | 'bypass';
}

/** Arms and disarms a system, and reads its armed state. */
export const ArmingService = {
  async armSystem(request: ArmingRequest, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.armSystem({ ...request });
    return JobService.process(job.uuid, onProgress);
  },
  async disarmSystem(request: ArmingRequest, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.disarmSystem({ ...request });
    return JobService.process(job.uuid, onProgress);
  },
  /** With `useCache` the cloud may send the state that it knows. Otherwise it asks the panel. */
  async getArmedStatus(request: ArmingRequest, useCache: boolean, onProgress?: OnProgress) {
    const { job } = await ArmingAPI.getArmedStatus({ ...request, cached: useCache });
    return (await JobService.processV1(job.uuid, onProgress)) as { readonly response: ArmedStatus };
  },
};
