import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { pad } from '@/common/lib/numbers';
import type { World } from '../core/world';
import { addedSystems, isOtherPanel, setState, type System, systems } from '../world/systems/systems';
import { check, type Checked, type FieldErrors, whyNotDelete } from './check';
import { whyNotCode } from './codes';
import { conceptsOf, isList, type ProgrammedConcept, type ReportedConcept } from './definitions';
import { ARM_MODES, demoContents, factoryContents, newContents, reportingOf, unreadContents } from './demo';
import { followsSun } from './limits';
import { blankOf, type Contents, type Item, Memory, textOf } from './memory';
import { BUS_ADDRESSES, type Kind, kindOf } from './models';
import { nextNumber } from './numbering';
import { itemKey, toWireFormat } from './wire';

/** Normal, open, short, bypassed, missing, or with a low battery. */
export type ZoneStatus = 'N' | 'O' | 'S' | 'X' | 'M' | 'L';

/** The programming of a panel as it was answered, and the user codes, which answers never contain. */
export interface Backup {
  readonly data: Readonly<Record<string, unknown>>;
  readonly codes: readonly Item[];
}

export interface Reading {
  /** Adds to each user code whether the cloud stores it. */
  readonly include_storage_details?: boolean;
  /** Selects a part of a list, so that the rest isn't created at all. */
  readonly page?: <Row>(rows: readonly Row[]) => readonly Row[];
}

const whole = <Row>(rows: readonly Row[]) => rows;
const keyOf = (name: ProgrammedConcept, item?: Item) => `${name} ${Number(item?.number ?? 0)}`;

const REPORTED: readonly string[] = ['zone_statuses', 'capabilities', 'feature_keys'] satisfies ReportedConcept[];
const isReported = (name: ConceptKey): name is ReportedConcept => REPORTED.includes(name);

const ADD_ONS = ['door_add_on_a', 'door_add_on_b'];
/** The features that can be unlocked, by the end of their key's code. The code begins with the panel's number. */
const FEATURES: Readonly<Record<string, string>> = {
  ENCRYPTION: 'encryption',
  'DOORS-A': 'door_add_on_a',
  'DOORS-B': 'door_add_on_b',
};
const DEMO_KEYS: Readonly<Record<number, readonly string[]>> = { 5001: ['door_add_on_a', 'encryption'], 5002: ADD_ONS };
/** The numbers of users whose codes can be sent to door locks. */
const DEMO_LOCKS: Readonly<Record<number, { min: number; max: number }>> = { 5013: { min: 1, max: 20 } };
const DEMO_OPEN: Readonly<Record<number, readonly number[]>> = { 5001: [3] };

/** What a panel has at first besides its programming. */
interface Equipment {
  readonly featureKeys?: readonly string[];
  readonly openZones?: readonly number[];
  /** The zones of another maker's panel, to whose keypad bus it is wired. */
  readonly hostZones?: readonly Item[];
  /** What was saved in the cloud's copy while the panel was offline. */
  readonly unsent?: readonly (readonly [ProgrammedConcept, unknown])[];
}

/**
 * The panel of a system. Its programming exists twice: in the panel itself, and as the cloud's copy, from which reads
 * are answered. Methods take effect at once; the jobs that call them take the time.
 */
export class Panel {
  readonly own: Memory;
  readonly copy: Memory;
  readonly #system: System;
  readonly #zones = new Map<number, ZoneStatus>();
  readonly #featureKeys: string[];
  /** Whether it has taken the place of another panel. */
  readonly isSuccessor: boolean;
  #statuses: Item[] = [];
  /** The fields that were saved while the panel was offline, by concept and number. */
  readonly #saved = new Map<string, readonly [ProgrammedConcept, Item]>();
  /** The users that were prepared before the panel first connected, by number. */
  readonly #prepared = new Map<number, Item>();

  /** A panel that replaces another one has its own programming. `copy` is then the cloud's copy of the old panel. */
  constructor(system: System, own: FirstContents, copy: FirstContents | Memory, equipment: Equipment = {}) {
    const { featureKeys = [], openZones = [], hostZones = [], unsent = [] } = equipment;
    const kind = () => kindOfSystem(system)!;
    this.#system = system;
    this.own = new Memory(kind, (name) => own(kind(), name), hostZones);
    this.isSuccessor = copy instanceof Memory;
    this.copy = copy instanceof Memory ? copy : new Memory(kind, (name) => copy(kind(), name));
    this.#featureKeys = [...featureKeys];
    for (const zone of openZones) this.#zones.set(zone, 'O');
    for (const [name, number] of unsent) this.#remember(name, this.copy.find(name, number)!);
  }

  get kind(): Kind {
    return this.own.kind;
  }
  get featureKeys(): readonly string[] {
    return this.#featureKeys;
  }
  get hostZones(): readonly Item[] {
    return this.own.hostZones;
  }

  // Reading

  /** The items of a list in the cloud's copy, as they are answered, but without their wrappers. */
  items(name: ConceptKey, { include_storage_details, page = whole }: Reading = {}): Item[] {
    if (name === 'zone_statuses') return [...page(this.#statuses)];
    if (isReported(name)) return [];
    const items = page(this.copy.list(name)).map(toWireFormat(this.copy, name));
    // Whether a door is controlled by the end-user app is no programming, but is answered with it.
    const { doors } = this.#system.known;
    if (name === 'device_informations')
      for (const item of items) if ('tracked' in item) item.tracked = doors.includes(Number(item.number));
    if (name !== 'user_codes' || !include_storage_details) return items;
    return items.map((item) => ({ ...item, stored: this.#keepsCodes }));
  }

  /**
   * The answer to a read: a list of wrapped items, or a wrapped record. Undefined if it was never read from the panel.
   */
  read(name: ConceptKey, reading: Reading = {}): object[] | object | undefined {
    const { page = whole } = reading;
    if (name === 'feature_keys') return page(this.#featureKeys).map((key) => ({ feature_key: key }));
    if (name === 'capabilities') return { capabilities: this.#capabilities() };
    if (!isReported(name) && !isList(name)) {
      const record = this.copy.record(name);
      return record && { [name]: toWireFormat(this.copy, name)(record) };
    }
    return this.items(name, reading).map((item) => ({ [itemKey(name)]: item }));
  }

  /** A new record with the next free number and all first values. Undefined if the panel doesn't have this concept. */
  template(name: ConceptKey): object | undefined {
    if (isReported(name)) return undefined;
    const concept = this.copy.concept(name);
    if (!concept) return undefined;
    const blank = { ...blankOf(concept), ...(concept.list && { number: this.#nextNumber(name) }) };
    return { [concept.list ? itemKey(name) : name]: toWireFormat(this.copy, name)(blank) };
  }

  /** The code and PIN of a user, for those who may see them. Undefined if the cloud doesn't store them. */
  codesOf(user: unknown): { code: string; user_pin: string } | undefined {
    const item = this.#keepsCodes ? this.copy.find('user_codes', user) : undefined;
    return item && { code: textOf(item.code), user_pin: textOf(item.user_pin) };
  }

  // Writing

  /** Whether the item that a call names exists. For concepts that are no list this is always true. */
  has(name: ConceptKey, id: unknown): boolean {
    if (isReported(name) || !isList(name)) return true;
    return id !== undefined && !!this.copy.find(name, id);
  }

  /**
   * Returns the fields to write for a sent record, or the reasons why the panel refuses it. `id` names the item to
   * change; without it the item is new. The user's card is changed only with `use_credential`.
   */
  check(name: ConceptKey, sent: Item, id?: unknown, { use_credential }: { use_credential?: boolean } = {}): Checked {
    if (isReported(name)) return { errors: { [name]: ['can not be written'] } };
    if (name === 'user_codes' && !use_credential)
      sent = { ...sent, credential_id: undefined, ...this.#secretsOf(sent) };
    const canAsk = this.#system.panels[0].online && !!this.#system.panels[0].arming_system;
    const checked = check(this.copy, name, sent, id, canAsk ? this.own : undefined);
    if (checked.errors || id !== undefined || name !== 'device_informations') return checked;
    const errors = this.#fullBus(checked.item);
    return errors ? { errors } : checked;
  }

  /** Called when a write has reached the panel. `item` was returned by `check`. */
  write(name: ProgrammedConcept, item: Item): void {
    this.own.put(name, item);
    this.copy.put(name, item);
    this.#tell(name);
  }

  /** The reasons why the panel refuses to delete an item. */
  whyNotDelete(name: ProgrammedConcept, id: unknown): FieldErrors | undefined {
    return whyNotDelete(this.copy, name, id);
  }

  delete(name: ProgrammedConcept, id: unknown): void {
    this.own.remove(name, id);
    this.forget(name, id);
  }
  /** Deletes it from the cloud's copy only. */
  forget(name: ProgrammedConcept, id: unknown): void {
    this.#saved.delete(keyOf(name, this.copy.find(name, id)));
    this.copy.remove(name, id);
  }

  /** Writes to the cloud's copy while the panel is offline. */
  save(name: ProgrammedConcept, item: Item): void {
    this.copy.put(name, item);
    this.#remember(name, item);
  }

  /** Called when the panel is online again: it gets what was saved meanwhile. */
  takeSaved(): void {
    for (const [name, item] of this.#saved.values()) {
      this.own.put(name, structuredClone(item));
      this.#tell(name);
    }
    this.#saved.clear();
  }

  /** The feature that a code unlocks on this panel. */
  featureOf(code: unknown): string | undefined {
    const [, panel, feature] = /^(\d+)-(.+)$/.exec(textOf(code).trim().toUpperCase()) ?? [];
    return Number(panel) === this.#system.id ? FEATURES[feature] : undefined;
  }
  addFeature(feature: string): void {
    if (!this.#featureKeys.includes(feature)) this.#featureKeys.push(feature);
  }

  // The panel's own programming and the cloud's copy

  /** Reads a concept from the panel into the cloud's copy. */
  refresh(name: ConceptKey): void {
    if (name === 'zone_statuses') {
      this.#statuses = this.own
        .list('zone_informations')
        .map(({ number }) => ({ number: pad(Number(number), 3), status: this.statusOf(number) }));
    } else if (!isReported(name)) {
      this.copy.take(name, this.own);
      if (!this.#system.panels[0].arming_system) this.#putAccount(this.copy);
      if (name === 'system_options') this.#tell(name);
    }
  }

  /** Sends the cloud's copy of a concept to the panel. There is a copy of user codes only if the cloud stores them. */
  restore(name: ProgrammedConcept): void {
    if (name === 'user_codes' && !this.#keepsCodes) return;
    this.own.take(name, this.copy);
    this.#tell(name);
  }

  /**
   * Ends a first connection: the panel gets the account and key of its record, and the cloud reads its programming. If
   * the cloud stores user codes, it keeps those of the previous panel, to restore them. `isPrepared` says that the
   * panel was never connected before, so all users in the cloud's copy were prepared for it.
   */
  connect({ isPrepared = false } = {}): void {
    for (const [name, item] of reportingOf(this.kind, this.#system.panels[0])) this.own.put(name, item);
    this.takeAccount();
    if (this.isSuccessor) this.#featureKeys.length = 0; // until now the cloud had those of the old panel
    const hasOldCodes = this.isSuccessor && this.#keepsCodes;
    const saved = [...this.#saved.values()].filter(([name]) => name === 'user_codes').map(([, user]) => user);
    const users = isPrepared && !this.isSuccessor ? this.copy.list('user_codes') : saved;
    for (const user of users) this.#prepared.set(Number(user.number), user);
    for (const name of Object.keys(conceptsOf(this.kind)) as ProgrammedConcept[])
      if (name !== 'user_codes' || !hasOldCodes) this.refresh(name);
    this.#saved.clear();
    this.#system.known.arming = this.#arming();
  }

  /** Gives the panel the account and key of its record. */
  takeAccount(): void {
    for (const memory of [this.own, this.copy]) this.#putAccount(memory);
  }
  /** Before the first connection, the prepared programming follows changes of the panel's record. */
  followRecord({ comm_type, account_number, remote_key }: PanelEntry): void {
    const [now] = this.#system.panels;
    if (now.arming_system) return;
    if (now.comm_type !== comm_type) for (const [name, item] of reportingOf(this.kind, now)) this.copy.put(name, item);
    if (now.account_number !== account_number || now.remote_key !== remote_key) this.#putAccount(this.copy);
  }

  backup(): Backup {
    const names = Object.keys(conceptsOf(this.kind)) as ProgrammedConcept[];
    const data = names.map((name) => {
      const record = this.copy.record(name);
      if (isList(name)) return [name, this.items(name)];
      return [name, record && toWireFormat(this.copy, name)(record)];
    });
    const codes = this.#keepsCodes ? this.copy.list('user_codes') : [];
    return structuredClone({ data: Object.fromEntries(data), codes });
  }

  /**
   * Restores the users of a backup in place of whoever has their numbers. Only the cloud can do this, as clients never get
   * the codes. The panel refuses those whose code somebody else has by now.
   */
  restoreCodes(codes: Backup['codes']): void {
    for (const user of structuredClone(codes)) {
      if (whyNotCode([this.own], 'user_codes', user, undefined).code) continue;
      this.delete('user_codes', user.number);
      this.write('user_codes', user);
    }
  }

  // The current state of zones

  statusOf(zone: unknown): ZoneStatus {
    return this.#zones.get(Number(zone)) ?? 'N';
  }
  setStatus(zone: unknown, status: ZoneStatus): void {
    this.#zones.set(Number(zone), status);
  }

  #putAccount(memory: Memory): void {
    const { account_number, remote_key } = this.#system.panels[0];
    const acct_num = textOf(account_number);
    if (memory.record('remote_options')) memory.put('remote_options', { crypt_key: remote_key ?? '' });
    if (memory.record('communication')) memory.put('communication', { acct_num });
    for (const list of ['communication_paths', 'area_informations'] as const)
      if (memory.concept(list)?.fields.acct_num) for (const item of memory.list(list)) item.acct_num = acct_num;
  }

  /** Answers hide the codes of a user, so clients can't send back those that were prepared. The cloud adds them. */
  #secretsOf({ number, name, code }: Item): Item | undefined {
    const prepared = this.#prepared.get(Number(number));
    const isPrepared = prepared?.name === name && this.copy.find('user_codes', number)?.name !== name;
    if (!isPrepared || !/^\*+$/.test(textOf(code))) return undefined;
    const { code: own, user_pin, credential_id } = prepared!;
    return { code: own, user_pin, credential_id };
  }

  get #keepsCodes(): boolean {
    return this.#system.services_manager.store_user_codes;
  }

  #remember(name: ProgrammedConcept, item: Item): void {
    const key = keyOf(name, item);
    this.#saved.set(key, [name, { ...this.#saved.get(key)?.[1], ...item }]);
  }

  #nextNumber(name: ProgrammedConcept): string {
    const number = nextNumber(this.copy, name);
    const width = this.copy.concept(name)?.fields.number.DISPLAY.ZEROPAD ?? 0;
    // Outputs have no leading zeros.
    return name === 'output_informations' ? number : pad(number, width);
  }

  #capabilities(): Item {
    const range = DEMO_LOCKS[this.#system.id] ?? null;
    return {
      send_codes_to_locks: { capable: !!range, user_number_range: range },
      general_twilight_scheduling: followsSun(this.kind),
    };
  }

  #fullBus({ number }: Item): FieldErrors | undefined {
    const isOnBus = (one: unknown) => BUS_ADDRESSES.includes(Number(one));
    const room = 16 + 32 * ADD_ONS.filter((key) => this.#featureKeys.includes(key)).length;
    const used = this.copy.list('device_informations').filter((device) => isOnBus(device.number)).length;
    return isOnBus(number) && used >= room ? { number: [`is one more than the ${room} of the door bus`] } : undefined;
  }

  /** Updates the fields of the system's record that come from the panel's programming. */
  #tell(name: ProgrammedConcept): void {
    const [panel] = this.#system.panels;
    if (name === 'system_options' && panel.arming_system)
      this.#system.known.arming = panel.arming_system = this.#arming();
    if (name === 'remote_options') panel.remote_key = textOf(this.own.record(name)?.crypt_key);
  }

  #arming(): string {
    const mode = this.own.record('system_options')?.arm_mode ?? 'N';
    const { arming } = this.#system.known;
    return ARM_MODES[arming] === mode ? arming : Object.keys(ARM_MODES).find((one) => ARM_MODES[one] === mode)!;
  }
}

type FirstContents = (kind: Kind, name: ProgrammedConcept) => Contents;

/** Clients ask for the definition of this version if a panel has none. */
const ANY_VERSION = 119;
const kindOfSystem = ({ panels: [panel] }: System): Kind | undefined =>
  panel?.hardware_model ? kindOf(panel.hardware_model, panel.software_version || ANY_VERSION) : undefined;

/** Systems with higher ids were added after the start, so their panels come from the factory. */
const LAST_OF_THE_START = 7530;
/** The cloud has never read the first two panels. The third one doesn't exist yet, only its copy. */
const NEVER_READ = [5014, 5019];
const NOT_THERE_YET = 5018;

/** The cloud's copy of a panel that isn't installed yet. The record tells how it will report. */
function plannedContents({ panels: [panel] }: System): FirstContents {
  const acct_num = textOf(panel.account_number);
  return (kind, name) => {
    const reported = reportingOf(kind, panel).flatMap(([concept, item]) =>
      concept === name ? { ...item, acct_num } : [],
    );
    if (!reported.length) return unreadContents(kind, name);
    return isList(name) ? reported : reported[0];
  };
}

/** The panel of a system as it was at the start. */
export function panelFor(world: World, system: System): Panel {
  const demo =
    (which: 'panel' | 'copy'): FirstContents =>
    (kind, name) =>
      demoContents(world, system, kind, name, which);
  if (system.id > LAST_OF_THE_START && !world.of(addedSystems).has(system.id))
    return new Panel(system, factoryContents, plannedContents(system));
  return new Panel(
    system,
    system.id === NOT_THERE_YET ? factoryContents : demo('panel'),
    NEVER_READ.includes(system.id) ? unreadContents : demo('copy'),
    {
      featureKeys: DEMO_KEYS[system.id],
      openZones: DEMO_OPEN[system.id],
      unsent: system.id === 5005 ? [['zone_informations', 3]] : [],
    },
  );
}

const made = () => new Map<number, Panel>();

/** The panel of a system, created when it is first needed. Undefined if there is none to program. */
export function panelOf(world: World, id: unknown): Panel | undefined {
  const system = world.of(systems).get(id);
  if (!system || !kindOfSystem(system)) return undefined;
  const panels = world.of(made);
  const known = panels.get(system.id) ?? panelFor(world, system);
  panels.set(system.id, known);
  return known;
}

/** Whether the panel was created already. Creating a thousand panels would block the cloud for seconds. */
export const isPanelMade = (world: World, id: number): boolean => world.of(made).has(id);

/** A panel that a system had before, with the fields that its record had then. */
interface Removed {
  readonly panel: Panel;
  readonly entry: PanelEntry;
  readonly isSilent: boolean;
  readonly arming: string;
}
/** The fields that a panel reports about itself. */
const REPORTED_FIELDS = [
  'hardware_model',
  'hardware_model_name',
  'hardware_family',
  'software_version',
  'software_version_modifier',
  'software_date',
  'arming_system',
] as const satisfies readonly (keyof PanelEntry)[];

/** By system and serial number. */
const removed = () => new Map<string, Removed>();

/** Replaces the panel of a system by a new one, or by one that the system had before. */
function replacePanel(world: World, system: System, old: Removed): void {
  const { known } = system;
  const [entry] = system.panels;
  const shelf = world.of(removed);
  shelf.set(`${system.id} ${old.entry.serial_number}`, old);
  const back = shelf.get(`${system.id} ${entry.serial_number}`);
  const fresh: FirstContents = (kind, name) => newContents(world, system, kind, name);
  // If the new panel is another model, the cloud's copy is of no use.
  const copy = entry.hardware_model === old.entry.hardware_model ? old.panel.copy : unreadContents;
  world.of(made).set(system.id, back?.panel ?? new Panel(system, fresh, copy, old.panel));
  known.arming = back?.arming ?? known.arming;
  if (back?.entry.arming_system) {
    Object.assign(entry, Object.fromEntries(REPORTED_FIELDS.map((name) => [name, back.entry[name]])));
    setState(world, system, entry.online ? 'online' : 'offline');
  } else setState(world, system, entry.online ? 'new' : 'pre-programmed');
  known.isSilent = back?.isSilent ?? false;
}

/**
 * Saves a system in place, so that everybody who uses the object sees the change. That changes nothing in a connected
 * panel. With another serial number the system gets another panel.
 */
export function saveRecord(world: World, system: System, next: System): void {
  const [entry] = system.panels;
  const isOther = isOtherPanel(entry?.serial_number, next.panels[0]?.serial_number);
  const panel = isOther || entry?.arming_system ? panelOf(world, system.id) : undefined;
  const { isSilent, arming } = system.known;
  panel?.own.settle();
  panel?.copy.settle();
  Object.assign(system, next);
  if (panel && isOther) replacePanel(world, system, { panel, entry, isSilent, arming });
  if (entry) panelOf(world, system.id)?.followRecord(entry);
}
