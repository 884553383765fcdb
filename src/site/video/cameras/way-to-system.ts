import { useStates } from '@/common/router/use-states';
import { ofSystem } from '../section/way-to';

/** The way from a screen of its devices back to the system. */
export function useWayToSystem(): () => Promise<void> {
  const states = useStates();
  const params = ofSystem();
  return () => states.closeTo('app.control_system', params);
}
