import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { ConceptDisplay, GroupedRules } from './types';

/** The rules of a definition, as copies that know where they look, by the field they watch and by the one they change. */
export function getRules(_panel: Panel, _concepts: ConceptDisplay | readonly ConceptDisplay[]): GroupedRules {
  throw notYet('getRules');
}
