import type { JobDetails } from '@/common/api/jobs';
import type { Call } from '../access/service';
import { JobFailure, jobs } from '../jobs/jobs';
import { stateOf, type System } from '../world/systems/systems';

const VERBS: Readonly<Record<string, string>> = { PUT: ' update', PATCH: ' update', DELETE: ' delete' };

/** The name of a command: a PUT to "/v2/panels/5013/zone_informations/5" is "zone informations update". */
function commandOf({ method, path }: Call['req']): string {
  const words = path.split('/panels/')[1].split('/').slice(1);
  const text = words.filter((word) => !/^\d+$/.test(word)).join(' ');
  return text.replaceAll('_', ' ') + (VERBS[method] ?? '');
}

/** Fails the job if the panel can't answer. With `isToldEarly`, panels without a first connection can answer, too. */
export function mustAnswer(system: System, isToldEarly = false): void {
  const state = stateOf(system);
  if (isToldEarly && (state === 'new' || state === 'pre-programmed')) return;
  if (state === 'offline' || state === 'pre-programmed')
    throw new JobFailure({ code: '7', message: 'The panel is offline' });
  if (state === 'new') throw new JobFailure({ code: '9', message: 'The panel has not made its first connection' });
}

/** Starts a job that needs the panel. */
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
