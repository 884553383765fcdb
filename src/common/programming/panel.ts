import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Id } from '@/common/api/odata';
import { reactive } from 'vue';
import { forgetArrived } from './sending/arrivals';
import { concepts } from './concepts';
import { devices } from './devices';
import { errors } from './errors';
import { items } from './items';
import { numbering } from './numbering';
import { reading } from './read';
import { sending } from './sending/send';
import { sensors } from './sensors';
import { session } from './session';
import type {
  ConceptDisplay,
  ConceptValues,
  PanelDefinition,
  PanelWork,
  ProgrammingErrors,
  Session,
  ZoneStatus,
} from './types';

/**
 * The programming of one panel. Each concept is held twice: as the cloud has it (`pristine`), and as it is edited here
 * (a member of its own, named like the concept).
 */
class Store {
  panel_id: Id | null;
  panel_model?: string;
  panel_version?: string | number;
  /** The concepts to read and send. This is the caller's own list, so changes to it apply here, too. */
  concepts?: ConceptKey[];
  conceptsWithDisplay: ConceptDisplay[] = [];
  fullProgrammingConceptsWithDisplay: ConceptDisplay[] = [];
  statuses: { zone_statuses?: ZoneStatus[] } = {};
  PDS: PanelDefinition | null;
  session: Session = {};
  /** The running reads from the panel and the running sends. One may be a part of another. */
  works: PanelWork[] = [];
  /** Devices were read again because they had been incomplete. This is done only once. */
  device_informations_reloaded = false;
  pristine: ConceptValues = {};
  errors?: ProgrammingErrors;
  feature_keys_busy = false;
  feature_key_value: string | null = null;
  /**
   * Long lists of which only the first page was read so far. Each promise resolves when the rest was read; code that
   * needs the whole list waits for it.
   */
  rest: Partial<Record<ConceptKey, Promise<void>>> = {};
  /** The number of items of these lists that were read so far. */
  readSoFar: Partial<Record<ConceptKey, number>> = {};
  /** The numbers of the items whose form was open. No other items can have been edited. */
  touched: Partial<Record<ConceptKey, Set<number>>> = {};
  /**
   * For changes of many panels: tells which fields are to be set. All other fields are unknown. So rules never hide a
   * field because of them, and a field that is set is always shown.
   */
  isSet?: (concept: ConceptKey, field: string, number?: number) => boolean;
  /** How many reads and writes are running for a concept. */
  busy: Partial<Record<ConceptKey, number>> = {};

  /** All concepts are being read from the panel or sent. */
  get allConceptsBusy(): boolean {
    return this.works.some(({ isAll }) => isAll);
  }
  get busyBanner(): string {
    return this.works.at(-1)?.banner ?? '';
  }
  get isSending(): boolean {
    return this.works.some(({ isSend }) => isSend);
  }

  constructor(
    panelId: Id | null,
    panelModel?: string,
    panelVersion?: string | number,
    panelConcepts?: ConceptKey[],
    panelDefinition?: PanelDefinition | null,
  ) {
    this.panel_id = panelId;
    this.panel_model = panelModel;
    this.panel_version = panelVersion;
    this.concepts = panelConcepts;
    this.PDS = panelDefinition ?? null;
    // Everything after this uses the reactive panel. Changes of the plain object would not update the screen.
    const panel = reactive(this) as unknown as Panel;
    panel.init();
    forgetArrived(panel);
    return panel as unknown as this;
  }
}

type Members = typeof concepts &
  typeof reading &
  typeof sending &
  typeof devices &
  typeof errors &
  typeof session &
  typeof numbering &
  typeof items &
  typeof sensors;

/** The programming of one panel. */
export interface Panel extends Store, ConceptValues, Members {}
export const Panel = Store as unknown as new (...given: ConstructorParameters<typeof Store>) => Panel;

Object.assign(Store.prototype, concepts, reading, sending, devices, errors, session, numbering, items, sensors);
