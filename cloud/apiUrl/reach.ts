import type { JobDetails } from '@/common/api/jobs';
import type { Call } from '../access/service';
import { JobFailure, jobs } from '../jobs/jobs';
import { stateOf, type System } from '../world/systems/systems';

const VERBS: Readonly<Record<string, string>> = { PUT: ' update', PATCH: ' update', DELETE: ' delete' };

/** "/v2/panels/5013/zone_informations/5", changed, is "zone informations update". */
function commandOf({ method, path }: Call['req']): string {
  const words = path.split('/panels/')[1].split('/').slice(1);
  const named = words.filter((word) => !/^\d+$/.test(word)).join(' ');
  return named.replaceAll('_', ' ') + (VERBS[method] ?? '');
}

/** Fails the job of a panel that can't answer. Of one that was never connected the cloud knows what new ones tell. */
export function mustAnswer(system: System, isToldEarly = false): void {
  const state = stateOf(system);
  if (isToldEarly && (state === 'new' || state === 'pre-programmed')) return;
  if (state === 'offline' || state === 'pre-programmed')
    throw new JobFailure({ code: '7', message: 'The panel is offline' });
  if (state === 'new') throw new JobFailure({ code: '9', message: 'The panel has not made its first connection' });
}

/** A task that reaches the panel. */
export function reach(
  call: Call,
  system: System,
  seconds: number,
  work: () => JobDetails | void,
  isToldEarly = false,
  steps?: readonly string[],
) {
  function attempt(): JobDetails | void {
    mustAnswer(system, isToldEarly);
    return work();
  }
  return call.json(call.var.world.of(jobs).start(system.id, seconds, attempt, commandOf(call.req), steps));
}
