import { useStates } from '@/common/router/use-states';
import { systemParams } from '../section/link-params';

/** Returns a function that leads from the page of a video device back to its system. */
export function useBackToSystem(): () => Promise<void> {
  const states = useStates();
  const params = systemParams();
  return () => states.closeTo('app.control_system', params);
}
