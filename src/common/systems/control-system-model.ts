import { createOnce, mayBeTried } from '@/common/api/create-once';
import { CustomersV2API } from '@/common/api/customers';
import { hasStatus, HttpFailure } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { gatherPages } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import type {
  ControlSystem,
  ControlSystemBody,
  PanelEntry,
  PanelSim,
  SensorZone,
  TrackedOutput,
} from '@/common/api/systems';
import { liveRecord } from '@/common/lib/live-record';
import { sameId } from '@/common/lib/model';
import { encrypt } from '@/common/lib/scramble';
import { editsOf, lastRead, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import type { FoundNumbers } from '@/common/sims/system-sim';
import { bodyOf } from './control-system-body';
import { checkSystem } from './control-system-checks';
import { ControlSystemService } from './control-system-service';
import { programmingTypeOf } from './programming-types';
import { toRaw } from 'vue';

/** The panel of a loaded system: what the cloud keeps of it, and what is noted here until it is saved. */
export interface LoadedPanel extends Omit<PanelEntry, 'sensor_activity_zones' | 'tracked_outputs' | 'sim'> {
  /** The line of firmware that it is treated as. */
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
  /** What is wrong with it, by the name of the field on the edit screens. */
  errors: Record<string, string[]>;
  /** Backups of its programming can be kept. */
  qualifiesForProgArchive: boolean;
}
type Seed = Partial<Omit<Fields, 'panels'>> & { panels?: object[] };
type Answer = { control_system: ControlSystem };

/** Saves that are under way, by record. */
const saves = new WeakMap<object, Promise<void>>();

const SIM_KEYS = ['iccid', 'meid', 'msisdn', 'imsi'] as const;

function named(sim: PanelSim | null | undefined): LoadedPanel['sim'] {
  const key = SIM_KEYS.find((one) => sim && one in sim);
  return key ? { ...sim, identifier: sim?.[key], type: key.toUpperCase() } : null;
}

const VV_DEALER = 'dealer';
const VV_SYSTEM = 'system';

/**
 * One alarm system of a customer. Made from its ids it is filled by a load, in place: whoever holds it sees the new
 * values. Only the first of its panels is used.
 */
export class controlSystemModel extends liveRecord<Fields>() {
  declare panels: LoadedPanel[];
  declare services_manager: ControlSystem['services_manager'];
  panel_index = 0;
  /** Not created yet. */
  isNew = false;

  constructor(seed: Seed) {
    super();
    // It goes into no copy, and so is never taken for an edit.
    Object.defineProperty(this, 'qualifiesForProgArchive', { writable: true });
    this.panels = [];
    if (seed.id) this.extendMe(seed);
    this.control_system_id = seed.control_system_id || (seed.id ?? undefined);
    this.customer_id = seed.customer_id;
  }

  /** Nothing before the first load. */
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
        if (panel.sim) panel.sim = named(panel.sim);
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

  /** The link by which a central station sees what happens, or why there is none. It lets in whoever has it. */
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

  /** Rejects with the errors when something is wrong with it, and then sends nothing. */
  save(onProgress?: OnProgress): Promise<void> {
    return this.keepFor(this.send(onProgress));
  }

  /** Until this work has ended nobody drops the edits that it saves. */
  async keepFor(work: Promise<void>): Promise<void> {
    saves.set(toRaw(this), work);
    try {
      await work;
    } finally {
      if (saves.get(toRaw(this)) === work) saves.delete(toRaw(this));
    }
  }

  async send(onProgress?: OnProgress): Promise<void> {
    this.validate();
    if (Object.keys(this.errors!).length) throw this.errors;
    this.clearErrors();
    if (this.control_system_id !== 'new') return this.update(onProgress);
    for (const part of [this, this.panel!, this.services_manager] as { id?: unknown }[]) delete part.id;
    await this.create(onProgress);
  }

  validate(): void {
    this.errors = checkSystem(this);
  }

  /** A save without an answer may have created it. */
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
        return this.getExistingControlSystem().catch(() => {}); // it is there all the same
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

  async update(onProgress?: OnProgress): Promise<void> {
    const saving = saveEdits<Seed, Seed>(this, {
      read: () => readAnew(this),
      finish: (next, now) => settled(next, now, this.panel!),
      write: async (next) => {
        const body = bodyOf(new controlSystemModel(next));
        await ControlSystemService.update(this.customer_id!, this.control_system_id!, body, onProgress);
        return readToEdit(this, onProgress).catch(() => {}); // the cloud has it all the same
      },
    });
    await refusable(this, saving);
    followPanel(this);
  }

  /** What the cloud holds now, with what was typed here since it was read last. */
  async readAgain(onProgress?: OnProgress): Promise<void> {
    const now = await readAnew(this, onProgress);
    const before = lastRead(this);
    take(this, settled(editsOf<Seed>(this)(now), now, this.panel!));
    noteRead(this, { ...before, ...now });
  }

  /** As the cloud has it. A save that is under way is waited for: what it sent is no edit any more. */
  async dropEdits(): Promise<void> {
    const save = saves.get(toRaw(this));
    if (save) await save.catch(() => {});
    this.clearErrors();
    const held = lastRead(this);
    if (held) take(this, held);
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

  /** What the cloud has against fields stands under the names that the edit screens give them. */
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
  /** It goes with the next save. */
  deleteOutput(number: string | number): void {
    for (const output of this.panel?.tracked_outputs ?? []) {
      if (String(output.number) === String(number)) output._destroy = true;
    }
  }

  extendMe(fields: Seed): void {
    Object.assign(this, fields);
  }
}

/** What the merge of two people's changes can't know of a panel. `shown` is the panel as it was edited here. */
function settled(next: Seed, now: Seed, shown: LoadedPanel): Seed {
  const held = now.panels as LoadedPanel[];
  const panels = (next.panels as LoadedPanel[]).map((panel, at) =>
    joinOutputs(keepNumbers(panel, held[at] ?? panel), shown),
  );
  return { ...next, panels };
}

/** A number that nobody has typed, but a look-up has put in, gives way to the one that a colleague has saved meanwhile. */
function keepNumbers(merged: LoadedPanel, now: LoadedPanel): LoadedPanel {
  const isTheirs = (field: keyof FoundNumbers) => {
    const found = merged.found_numbers?.[field];
    return found !== undefined && found.to === merged[field] && (found.from ?? '') !== (now[field] ?? '');
  };
  const { sim_identifier, comm_address } = now;
  return {
    ...merged,
    ...(isTheirs('sim_identifier') && { sim_identifier }),
    ...(isTheirs('comm_address') && { comm_address }),
  };
}

/** Where a colleague has added the same output meanwhile, it is one. The name that was typed here counts. */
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
/** The system of the same customer that has its name and account. */
async function findLike({ customer_id, name, panel }: controlSystemModel): Promise<ControlSystem | undefined> {
  const own = await gatherPages((page) => CustomersV2API.getControlSystems({ customer_id, ...page }));
  return own
    .map(({ control_system }) => control_system)
    .find((system) => system.name === name && accountOf(system.panels[0]) === accountOf(panel!));
}

const isReachedBy = (panel: LoadedPanel | undefined, ...ways: string[]) =>
  panel?.online === true && ways.includes(panel.comm_type ?? '');

/** The panel is made ready before anybody sees it. */
function prepared({ control_system }: Answer, prepare: (panel: LoadedPanel) => void): Seed {
  const panels: LoadedPanel[] = control_system.panels;
  for (const panel of panels) {
    prepare(panel);
    // A number is held without its dialling code.
    if (panel.comm_address) panel.comm_address = panel.comm_address.replace(/\+\d+ /, '');
    panel.programming_type = programmingTypeOf(panel);
  }
  return { ...control_system, panels };
}

async function readToEdit(system: controlSystemModel, onProgress?: OnProgress): Promise<Seed> {
  const answer = await ControlSystemService.edit(system.customer_id!, system.control_system_id!, onProgress);
  return prepared(answer, (panel) => {
    for (const zone of panel.sensor_activity_zones) zone.tracked = zone.id !== null && zone.id !== undefined;
    for (const output of panel.tracked_outputs) output._destroy = false;
    panel.device_informations = panel.device_informations.filter(({ tipe, door }) => sameId(tipe, 1) || door === 'Y');
  });
}

/** A colleague may have moved it to another customer meanwhile. */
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

/** What can be programmed hangs on the panel. An answer may come when another system is on the screen. */
function followPanel(system: controlSystemModel): void {
  if (toRaw(UserService.controlSystem) === toRaw(system)) UserService.setProgramming(system.panel);
}
