import type { ConceptKey } from '@/common/config/panel-concepts';
import { refuse } from '../core/errors';
import { JobFailure } from '../jobs/jobs';
import type { FieldErrors } from './check';
import type { ProgrammedConcept } from './definitions';
import type { Item } from './memory';
import type { Panel } from './panels';

/** The failure of a job, if the panel refuses its record. */
export function refusal(errors: FieldErrors): JobFailure {
  const words = Object.entries(errors).map(([field, texts]) => `${field} ${texts.join(', ')}`);
  return new JobFailure({ code: '-1', message: words.join('; ') });
}

/**
 * Orders a write. The record is checked at once, and again when the job ends: by then others may have taken the number,
 * or deleted the item.
 */
export function orderWrite(
  panel: Panel,
  name: ConceptKey,
  sent: Item,
  id?: unknown,
  options?: { use_credential?: boolean },
): (how: 'write' | 'save') => void {
  const wasThere = panel.has(name, id);
  const { errors, item } = panel.check(name, sent, id, options);
  if (errors) throw refuse(422, errors);
  if (name === 'user_codes' && !wasThere && !item.code) throw refuse(422, { code: ['is missing'] }); // a panel knows its users by nothing else
  return (how) => {
    if (panel.has(name, id) !== wasThere)
      throw new JobFailure({
        code: '-1',
        message: wasThere ? 'It was deleted meanwhile' : 'Somebody else has added it meanwhile',
      });
    const now = panel.check(name, sent, id, options);
    if (now.errors) throw refusal(now.errors);
    panel[how](name as ProgrammedConcept, now.item);
  };
}
