import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

/** Sending what was changed, and nothing else. */
export const sending = {
  /**
   * Sends what differs from the cloud's copy: of one concept, of several, of all; or one item of a list. `forceSend`
   * sends what does not differ too.
   */
  async sendProgramming(
    this: Panel,
    _concepts?: ConceptKey | readonly ConceptKey[] | null,
    _toastResult?: boolean,
    _forceSend?: boolean,
    _itemIdentifierValue?: string | number | null,
  ): Promise<void> {
    throw notYet('sendProgramming');
  },
  /** Keeps all changes in the cloud's copy for a panel that is offline. */
  async saveProgramming(this: Panel): Promise<void> {
    throw notYet('saveProgramming');
  },
  /** Writes one item or record, whatever it was, and reads nothing back. */
  async update(this: Panel, _concept: ConceptKey, _itemId?: string | number | null, _theItem?: Item): Promise<void> {
    throw notYet('update');
  },
  /** What a create or an update sends: without the marks that are only ours. */
  getJSON(this: Panel, _concept: ConceptKey, _theItem?: Item): Record<string, unknown> {
    throw notYet('getJSON');
  },
  async sendFeatureKey(this: Panel, _value: string): Promise<void> {
    throw notYet('sendFeatureKey');
  },
  async retrieveFeatureKeys(this: Panel): Promise<void> {
    throw notYet('retrieveFeatureKeys');
  },
};
