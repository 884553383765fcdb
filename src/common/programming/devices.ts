import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

/** The devices of the ZQ580 family keep the options of their door module in a record of its own at the cloud. */
export const devices = {
  unique648Fields: [] as readonly string[],
  vplexDashFields: [] as readonly string[],

  /** The local item, as the cloud takes it; false when there is none. */
  getVLAPIReadyObject(
    this: Panel,
    _concept: ConceptKey,
    _itemIdentifierKey: string,
    _itemIdentifierValue: unknown,
  ): Item | false {
    throw notYet('getVLAPIReadyObject');
  },
  /** Called by `setConcept` and `mergeConcept` for every list of devices of that family; changes the list in place. */
  format580DeviceInformationsFromVLAPI(this: Panel, list: Item[]): Item[] {
    return list; // for the others' tests, until it is written
  },
  /** Incoming it changes the device in place; outgoing it answers a changed copy. */
  format580VLAPIDevice(this: Panel, _device: Item, _isIncoming: boolean): Item {
    throw notYet('format580VLAPIDevice');
  },
  format580VplexDevice(this: Panel, _device: Item): Item {
    throw notYet('format580VplexDevice');
  },
};
