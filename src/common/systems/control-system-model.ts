import { ADDRESS } from '@/common/config/regions';
import { createOnce, mayBeTried } from '@/common/api/create-once';
import { CustomersV2API } from '@/common/api/customers';
import { hasStatus, HttpFailure } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { inTurn, saveEdits, type Ways } from '@/common/api/save-edits';
import type {
  ControlSystem,
  ControlSystemBody,
  PanelEntry,
  PanelSim,
  SensorZone,
  ServicesManager,
  TrackedOutput,
} from '@/common/api/systems';
import { liveRecord } from '@/common/lib/live-record';
import { sameId, isMissing } from '@/common/lib/model';
import { encrypt } from '@/common/lib/scramble';
import { type Edits, editsOf, lastRead, noteRead, saysSame } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { refusal } from '@/common/ui/failures';
import type { FoundNumbers } from '@/common/sims/system-sim';
import { newsOfChosen } from './chosen-things';
import { bodyOf } from './control-system-body';
import { checkSystem } from './control-system-checks';
import { ControlSystemService } from './control-system-service';
import { programmingTypeOf } from './programming-types';
import { toRaw } from 'vue';

/** The panel of a loaded system: the cloud's record, and fields that exist only here until the system is saved. */
export interface LoadedPanel extends Omit<PanelEntry, 'sensor_activity_zones' | 'tracked_outputs' | 'sim'> {
  /** The line of firmware, which decides what can be programmed. */
  programming_type?: string;
  sensor_activity_zones: (SensorZone & { tracked?: boolean })[];
  tracked_outputs: (TrackedOutput & { _destroy?: boolean })[];
  sim?: (PanelSim & { identifier?: string | null; type?: string }) | null;
  found_numbers?: FoundNumbers;
  sim_carrier?: string | null;
  modem_standard?: string | null;
}

interface Fields extends Omit<ControlSystem, 'panels'> {
  control_system_id: Id;
  panels: LoadedPanel[];
  /** Error messages by the name of the field on the edit screens. */
  errors: Record<string, string[]>;
  /** Whether the cloud can store backups of the panel's programming. */
  qualifiesForProgArchive: boolean;
}
type Seed = Partial<Omit<Fields, 'panels'>> & { panels?: object[] };
type Answer = { control_system: ControlSystem };

/** The end of all saves that are running, by record. */
const saves = new WeakMap<object, Promise<void>>();

const SIM_KEYS = ['iccid', 'meid', 'msisdn', 'imsi'] as const;

function withIdentifier(sim: PanelSim | null | undefined): LoadedPanel['sim'] {
  const key = SIM_KEYS.find((one) => sim && one in sim);
  return key ? { ...sim, identifier: sim?.[key], type: key.toUpperCase() } : null;
}

const VV_DEALER = 'dealer';
const VV_SYSTEM = 'system';

/**
 * One alarm system of a customer. It can be created with its ids only; loading then fills in this same object. Only the
 * first of its panels is used.
 */
export class controlSystemModel extends liveRecord<Fields>() {
  declare panels: LoadedPanel[];
  declare services_manager: ControlSystem['services_manager'];
  panel_index = 0;
  /** Not created yet. */
  isNew = false;

  constructor(seed: Seed) {
    super();
    // Not enumerable, so it is never copied or taken for an edit.
    Object.defineProperty(this, 'qualifiesForProgArchive', { writable: true });
    this.panels = [];
    if (seed.id) this.extendMe(seed);
    this.control_system_id = seed.control_system_id || (seed.id ?? undefined);
    this.customer_id = seed.customer_id;
  }

  /** Undefined before the system was loaded. */
  get panel(): LoadedPanel | undefined {
    return this.panels[this.panel_index];
  }

  // Loading

  get(onProgress?: OnProgress): Promise<this> {
    if (this.control_system_id !== 'new') return this.getExistingControlSystem(onProgress);
    this.isNew = true;
    return this.getNewControlSystem(onProgress);
  }

  async getNewControlSystem(onProgress?: OnProgress): Promise<this> {
    this.extendMe((await ControlSystemService.new(this.customer_id!, onProgress)).control_system);
    Object.assign(this.panel!, { programming_type: '', comm_type: '' });
    return this;
  }

  async getExistingControlSystem(onProgress?: OnProgress): Promise<this> {
    return take(this, await readToEdit(this, onProgress));
  }

  async showControlSystem(onProgress?: OnProgress): Promise<this> {
    const answer = await ControlSystemService.show(this.customer_id!, this.control_system_id!, onProgress);
    return take(
      this,
      prepared(answer, (panel) => {
        if (panel.sim) panel.sim = withIdentifier(panel.sim);
      }),
    );
  }

  // What its connection needs

  requiresSerialNumber(): boolean {
    return isReachedBy(this.panel, 'persistent', 'persistent_w_cell_backup');
  }
  requiresDeviceId(): boolean {
    return isReachedBy(this.panel, 'cell', 'persistent_w_cell_backup');
  }

  // Video

  /**
   * The link with which a central station watches the cameras, or the reason why there is none. Whoever has the link
   * needs no login.
   */
  vvURL(): string {
    if (this.isNew) return 'Not available until after panel has been saved.';
    const dealer = UserService.dealerInfo;
    if (!dealer?.video_verification) return 'Video Verification not active.';
    const link = `${location.origin}${location.pathname}#/page/video/${this.id}`;
    if (dealer.video_verification_strategy !== 'master_identifier') return link;
    const token = dealer.master_identifiers?.find(({ primary }) => primary)?.authentication_token;
    if (!token) return 'Error determining master identifier.  Contact Customer Support.';
    const [vv, email] = [encrypt(String(dealer.id), VV_DEALER), encrypt(String(this.id), VV_SYSTEM)];
    return `${link}?vv=${vv}&email=${email}&auth_token=${encodeURIComponent(token)}`;
  }
  getVideoDevices(onProgress?: OnProgress) {
    return ControlSystemService.getVideoDevices(this.control_system_id!, onProgress);
  }
  newVideoDevice(onProgress?: OnProgress) {
    return ControlSystemService.newVideoDevice(this.control_system_id!, onProgress);
  }

  // Saving

  /**
   * Saves the system, as it is now or as it was when `typed` was taken. If it has errors, sends nothing and rejects with
   * them.
   */
  save(onProgress?: OnProgress, typed?: Edits<Seed>): Promise<void> {
    return this.keepFor(this.send(onProgress, typed));
  }

  /** Keeps `dropEdits` waiting until this save has ended. */
  keepFor(work: Promise<void>): Promise<void> {
    const own = toRaw(this);
    const end = Promise.allSettled([saves.get(own), work]).then(() => {
      if (saves.get(own) === end) saves.delete(own);
    });
    saves.set(own, end);
    return work;
  }

  /** For a save of several steps: the next one waits for all of them, and so does `dropEdits`. */
  saveInTurn(save: () => Promise<void>): Promise<void> {
    return this.keepFor(inTurn(`system ${this.id}`, save));
  }

  async send(onProgress?: OnProgress, typed?: Edits<Seed>): Promise<void> {
    this.validate();
    if (Object.keys(this.errors!).length) throw this.errors;
    this.clearErrors();
    if (this.control_system_id !== 'new') return this.update(onProgress, typed);
    for (const part of [this, this.panel!, this.services_manager] as { id?: unknown }[]) delete part.id;
    await this.create(onProgress);
  }

  validate(): void {
    this.errors = checkSystem(this);
  }

  /** Whether an earlier save, whose answer got lost, may have created the system. */
  mayBeTried(): boolean {
    return mayBeTried(...likeOf(this));
  }

  async create(onProgress?: OnProgress): Promise<this> {
    await createOnce<controlSystemModel, ControlSystem, unknown>(this, this, {
      like: likeOf(this),
      create: async () => {
        const creating = ControlSystemService.create(this.customer_id!, this.toJson(), onProgress);
        const { control_system } = await refusable(this, creating);
        this.extendMe({ ...control_system, control_system_id: control_system.id!, isNew: false } as Seed);
        noteRead(this);
        return this.getExistingControlSystem().catch(() => {}); // the system was created even if it can't be read
      },
      find: findLike,
      update: ({ id, panels }, before) => {
        for (const { panel } of [this, before]) panel!.id = panels[0].id;
        noteRead(this, before);
        this.extendMe({ id, control_system_id: id!, isNew: false } as Seed);
        return this.update(onProgress);
      },
    });
    return this;
  }

  async update(onProgress?: OnProgress, typed?: Edits<Seed>): Promise<void> {
    const ways: Ways<Seed, Seed> = {
      read: () => readAnew(this),
      together: { what: 'address', fields: ADDRESS },
      finish: (next, now) => {
        this.checkChosen(next, now);
        return settled(next, now, this);
      },
      write: async (next) => {
        const body = bodyOf(new controlSystemModel(next));
        await ControlSystemService.update(this.customer_id!, this.control_system_id!, body, onProgress);
        return readToEdit(this, onProgress).catch(() => {}); // the system was saved even if it can't be read
      },
    };
    await refusable(this, saveEdits(`system ${this.id}`, this, ways, typed));
    followPanel(this);
  }

  /** Throws once if something else was chosen for the customer's app than the user saw. Then shows what there is now. */
  checkChosen(next: Seed, now: Seed): void {
    const [edited, before, there] = [next, lastRead(this), now].map((one) => one?.panels?.[this.panel_index] ?? {});
    const news = newsOfChosen(edited, before, there);
    if (!news.length) return;
    this.catchUp(now);
    throw refusal(`${news.join(', ')}. Check what the customer's app offers, and save again if it is right.`);
  }

  /** Reads the system again and keeps the user's unsaved edits. */
  async readAgain(onProgress?: OnProgress): Promise<void> {
    this.catchUp(await readAnew(this, onProgress));
  }
  catchUp(now: Seed): void {
    const before = lastRead(this);
    take(this, settled(editsOf<Seed>(this)(now), now, this));
    noteRead(this, { ...before, ...now });
  }

  /** Drops all unsaved edits. Waits for a running save first, as what it sends is no longer an unsaved edit. */
  async dropEdits(): Promise<void> {
    const running = saves.get(toRaw(this));
    if (running) await running;
    this.clearErrors();
    const stored = lastRead(this);
    if (stored) take(this, stored);
  }

  async destroy(onProgress?: OnProgress): Promise<this> {
    try {
      await ControlSystemService.destroy(this.id!, onProgress);
    } catch (failure) {
      this.clearErrors();
      throw failure;
    }
    this.isNew = false;
    return this;
  }

  toJson(): ControlSystemBody {
    return bodyOf(this);
  }

  /** Stores the cloud's error messages under the names that the fields have on the edit screens. */
  handleError(failure: unknown): void {
    const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as Partial<Fields>;
    if (!errors) return this.clearErrors();
    const renamed = Object.entries(errors).map(([key, words]) => [
      key.replace(/panels\./gi, 'panels_').replaceAll('panels_tracked_outputs.', 'panels_tracked_outputs_'),
      words,
    ]);
    this.errors = { ...this.errors, ...Object.fromEntries(renamed) };
  }
  clearErrors(): void {
    delete this.errors;
  }

  // Outputs that the end-user app shows

  addOutput(): void {
    this.panel?.tracked_outputs.push({ name: '', number: '', _destroy: false });
  }
  /** Marks an output. The next save deletes it. */
  deleteOutput(number: string | number): void {
    for (const output of this.panel?.tracked_outputs ?? []) {
      if (String(output.number) === String(number)) output._destroy = true;
    }
  }

  extendMe(fields: Seed): void {
    Object.assign(this, fields);
  }
}

/**
 * Corrects the merge of two people's changes where panels need special rules. `system` is as it was edited here.
 */
function settled(next: Seed, now: Seed, system: controlSystemModel): Seed {
  const [stored, before] = [now, lastRead(system)].map((one) => (one?.panels ?? []) as LoadedPanel[]);
  const panels = (next.panels as LoadedPanel[]).map((panel, at) =>
    joinOutputs(keepNumbers(panel, before[at] ?? panel, stored[at] ?? panel), system.panel!),
  );
  return { ...next, panels, services_manager: oneApp(next.services_manager!, now.services_manager!) };
}

/** A system can have only one of the two apps. If a colleague has chosen the other one, the later choice counts. */
function oneApp(merged: ServicesManager, { arming_app_enabled, full_app_enabled }: ServicesManager): ServicesManager {
  const hasBoth = merged.arming_app_enabled && merged.full_app_enabled;
  if (!hasBoth || arming_app_enabled === full_app_enabled) return merged;
  return { ...merged, arming_app_enabled: full_app_enabled, full_app_enabled: arming_app_enabled };
}

/** If a colleague has saved another number meanwhile, it replaces a number that was only looked up and not typed. */
function keepNumbers(merged: LoadedPanel, before: LoadedPanel, now: LoadedPanel): LoadedPanel {
  const isTheirs = (field: keyof FoundNumbers) => {
    const found = merged.found_numbers?.[field];
    const isOnlyFound = found?.to === merged[field] && saysSame(found?.from, before[field]);
    return isOnlyFound && !saysSame(now[field], before[field]);
  };
  const { sim_identifier, comm_address } = now;
  return {
    ...merged,
    ...(isTheirs('sim_identifier') && { sim_identifier }),
    ...(isTheirs('comm_address') && { comm_address }),
  };
}

/** If a colleague has added the same output meanwhile, the two become one, with the name that was typed here. */
function joinOutputs(merged: LoadedPanel, shown: LoadedPanel): LoadedPanel {
  const outputs = merged.tracked_outputs;
  const mine = outputs.filter(({ id }) => !id);
  const theirs = outputs.filter(({ id }) => id && !shown.tracked_outputs.some((output) => output.id === id));
  for (const output of mine) output.id = theirs.find(({ number }) => sameId(number, output.number))?.id;
  const isTwin = ({ id }: TrackedOutput) => mine.some((output) => output.id === id);
  return { ...merged, tracked_outputs: outputs.filter((output) => !theirs.includes(output) || !isTwin(output)) };
}

async function refusable<T>(system: controlSystemModel, call: Promise<T>): Promise<T> {
  try {
    return await call;
  } catch (failure) {
    system.handleError(failure);
    throw failure;
  }
}

const accountOf = ({ account_prefix, account_number }: Pick<PanelEntry, 'account_prefix' | 'account_number'>) =>
  `${Number(account_prefix)}-${Number(account_number)}`;

const likeOf = ({ customer_id, name }: controlSystemModel) => ['system', customer_id, name];
/** Finds a system of this customer with the same name and account. */
async function findLike({ customer_id, name, panel }: controlSystemModel): Promise<ControlSystem | undefined> {
  const own = await gatherPages((page) => CustomersV2API.getControlSystems({ customer_id, ...page }));
  return own
    .map(({ control_system }) => control_system)
    .find((system) => system.name === name && accountOf(system.panels[0]) === accountOf(panel!));
}

const isReachedBy = (panel: LoadedPanel | undefined, ...ways: string[]) =>
  panel?.online === true && ways.includes(panel.comm_type ?? '');

/** Completes the panel's record before it is shown. */
function prepared({ control_system }: Answer, prepare: (panel: LoadedPanel) => void): Seed {
  const panels: LoadedPanel[] = control_system.panels;
  for (const panel of panels) {
    prepare(panel);
    // The number is kept without its country code.
    if (panel.comm_address) panel.comm_address = panel.comm_address.replace(/\+\d+ /, '');
    panel.programming_type = programmingTypeOf(panel);
  }
  return { ...control_system, panels };
}

async function readToEdit(system: controlSystemModel, onProgress?: OnProgress): Promise<Seed> {
  const answer = await ControlSystemService.edit(system.customer_id!, system.control_system_id!, onProgress);
  return prepared(answer, (panel) => {
    for (const zone of panel.sensor_activity_zones) zone.tracked = !isMissing(zone.id);
    for (const output of panel.tracked_outputs) output._destroy = false;
    panel.device_informations = panel.device_informations.filter(({ tipe, door }) => sameId(tipe, 1) || door === 'Y');
  });
}

/** Also finds a system that a colleague has moved to another customer meanwhile. */
async function readAnew(system: controlSystemModel, onProgress?: OnProgress): Promise<Seed> {
  try {
    return await readToEdit(system, onProgress);
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    const { customer_id } = (await ControlSystemService.show(system.customer_id!, system.id!)).control_system;
    if (sameId(customer_id, system.customer_id)) throw failure;
    system.customer_id = customer_id;
    return readToEdit(system, onProgress);
  }
}

function take<System extends controlSystemModel>(system: System, fields: Seed): System {
  system.extendMe(fields);
  noteRead(system);
  followPanel(system);
  return system;
}

/** Updates what the user can program, which depends on the panel. Does nothing if another system is open by now. */
function followPanel(system: controlSystemModel): void {
  if (toRaw(UserService.controlSystem) === toRaw(system)) UserService.setProgramming(system.panel);
}
