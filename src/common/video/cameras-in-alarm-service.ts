/*
 * Passes both ids on to CamerasInAlarmAPI and returns the promise of its answer.
 */
import { CamerasInAlarmAPI } from '@/common/api/video';
import type { Id } from '@/common/api/odata';

export const CamerasInAlarmService = {
  getCamsInAlarm: (dealer_id: Id, control_system_id: Id) =>
    CamerasInAlarmAPI.getCamsInAlarm({ dealer_id, control_system_id }),
};
