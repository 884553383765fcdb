import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Id } from '@/common/api/odata';
import { reactive } from 'vue';
import { forgetArrived } from './arrivals';
import { concepts } from './concepts';
import { devices } from './devices';
import { errors } from './errors';
import { items } from './items';
import { numbering } from './numbering';
import { reading } from './read';
import { sending } from './send';
import { sensors } from './sensors';
import { session } from './session';
import type { ConceptDisplay, ConceptValues, PanelDefinition, ProgrammingErrors, Session, ZoneStatus } from './types';

/**
 * What a panel's programming consists of. Each concept is held twice: as the cloud has it (`pristine`), and as it is
 * edited here (a member of its own, named like the concept).
 */
class Store {
  panel_id: Id | null;
  panel_model?: string;
  panel_version?: string | number;
  /** What this panel works on. The caller's own list: what is taken out of it later is gone here too. */
  concepts?: ConceptKey[];
  conceptsWithDisplay: ConceptDisplay[] = [];
  fullProgrammingConceptsWithDisplay: ConceptDisplay[] = [];
  statuses: { zone_statuses?: ZoneStatus[] } = {};
  PDS: PanelDefinition | null;
  session: Session = {};
  /** The whole list is being read from the panel or sent to it. */
  allConceptsBusy = false;
  busyBanner = '';
  /** How many sends are under way. */
  sends = 0;
  /** A refresh for devices that came incomplete was started: once is enough. */
  device_informations_reloaded = false;
  pristine: ConceptValues = {};
  errors?: ProgrammingErrors;
  feature_keys_busy = false;
  feature_key_value: string | null = null;
  /** Long lists of which only the beginning is here, until the rest has come. What needs the whole list waits for it. */
  rest: Partial<Record<ConceptKey, Promise<void>>> = {};
  /** How many of their items have been read so far. */
  readSoFar: Partial<Record<ConceptKey, number>> = {};
  /** The numbers of the items whose form was open: no others can have been changed here. */
  touched: Partial<Record<ConceptKey, Set<number>>> = {};
  /**
   * Where only some fields are to be set, for many panels: which. The others are unknown, so no rule hides anything because
   * of them; and what is set always shows.
   */
  isSet?: (concept: ConceptKey, field: string, number?: number) => boolean;
  /** How much is under way for a concept. */
  busy: Partial<Record<ConceptKey, number>> = {};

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
    // From here on everything goes through the reactive panel, or an answer that comes late would change one that
    // no screen watches.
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
