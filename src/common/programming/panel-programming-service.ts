import type { StateChange } from '@/common/router/router';
import { JobService, type OnProgress, plainNotice } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import { notifying } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { PanelV2API } from '@/common/api/panels';
import type { Open } from '@/common/api/resource';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { service } from '@/common/lib/service';
import { gate, isOffline } from './gate';
import { itemKeyOf } from './item-keys';

interface CallOptions {
  /** Without it the panel of the current system, as it is when the call is made. */
  readonly panel_id?: Id | null;
  /** From `getSessionKey` when the work began: what follows for a screen that was left fails with "STALE_STATE_CALL". */
  readonly key?: number;
  readonly onProgress?: OnProgress;
}
interface GatedOptions extends CallOptions {
  /** Does not ask for a first connection. */
  readonly bypass?: boolean;
}
interface WriteOptions extends GatedOptions {
  /** Read the concept again once the panel has it, and answer that; else a `StatusRecord`. */
  readonly returnResults?: boolean;
}
/** What changes a panel names it: the user may be at another one by now. */
type NamedWriteOptions = WriteOptions & { readonly panel_id: Id | null };
interface RefreshOptions extends WriteOptions {
  readonly additionalParams?: Open;
}
interface ReadOptions extends CallOptions {
  readonly additionalParams?: Open;
  readonly pageNumber?: number;
  readonly pageSize?: number;
}

interface StatusRecord {
  readonly status: string;
  readonly action: 'refresh' | 'delete' | 'update' | 'create';
  readonly concept: ConceptKey;
}

const PAGE_SIZE = 100;
const SIDE_BY_SIDE = 5;

/** What the cloud leaves out unless it is asked for. */
const ALSO: Partial<Record<ConceptKey, Open>> = {
  device_informations: { gy_door: true },
  output_groups: { gy_door: true },
  user_codes: { include_storage_details: true },
};

const unwrap = (concept: ConceptKey, rows: readonly Open[]) =>
  rows.map((row) => row[itemKeyOf(concept) ?? concept]).filter((item) => item !== undefined);

/** A user's card is only changed where that is asked for: the sender marks its record, and the mark stays here. */
function takeFlag(concept: ConceptKey, body: unknown): { body: Open; query: Open } {
  const { user_code, ...rest } = body as { user_code?: Open };
  if (concept !== 'user_codes' || !user_code?.setCredentialQueryFlag) return { body: body as Open, query: {} };
  const { setCredentialQueryFlag: _, ...item } = user_code;
  return { body: { ...rest, user_code: item }, query: { use_credential: true } };
}

/** Resolves when the panel is done with it. */
async function follow(answer: Partial<JobAnswer>, onProgress?: OnProgress): Promise<JobAnswer> {
  const { job } = answer;
  if (!job || job.status === 'error') throw answer;
  if (!job.uuid?.trim()) throw 'NO_JOB_ID_AVAILABLE';
  return JobService.process(job.uuid, onProgress);
}

/** The client of the cloud's interface to a panel's programming. What must reach the panel waits for its connection. */
class PanelProgramming {
  /** Several screens share what is read: whether their session goes on at that state. */
  staysOpen?: (change: Pick<StateChange, 'next' | 'nextParams'>) => boolean;
  /** The panel of the current system. */
  panel_id: Id | null = 0;
  sessionKey = 0;
  /** The browser sends all programming: the question for a first connection leaves out its hint. */
  sendingAllProgramming = false;
  /** Offline saves under way, by panel. */
  saving: Record<Id, number> = {};

  /** The whole concept: `{ zone_informations: […] }` or `{ system_options: {…} }`. */
  async get(concept: ConceptKey, options: ReadOptions = {}): Promise<Open> {
    const { panel_id = this.panel_id, additionalParams, key, onProgress } = options;
    const { pageNumber = 1, pageSize = PAGE_SIZE } = options;
    const read = async (page: number) => {
      if (key !== undefined && key !== this.sessionKey) throw 'STALE_STATE_CALL';
      const query = { panel_id, page, page_size: pageSize, ...additionalParams, ...ALSO[concept] };
      return PanelV2API.index({ ...query, concept });
    };
    const items: unknown[] = [];
    try {
      // Most lists end on their first page; of a longer one the next pages are read side by side.
      for (let page = pageNumber, count = 1; ; page += count, count = SIDE_BY_SIDE) {
        const answers = await Promise.all(Array.from({ length: count }, (_, place) => read(page + place)));
        for (const [place, answer] of answers.entries()) {
          const rows = answer.array_data as Open[] | undefined;
          items.push(...unwrap(concept, rows ?? []));
          const at = page + place;
          if (rows?.length === pageSize && pageSize >= PAGE_SIZE) {
            onProgress?.(plainNotice('paging', { page: at, data: items }));
            continue;
          }
          onProgress?.(plainNotice('success', { page: at }));
          return rows || at > 1 ? { [concept]: items } : answer;
        }
      }
    } catch (failure) {
      onProgress?.(plainNotice('error'));
      throw failure;
    }
  }

  /** An empty record: `{ zone_information: {…} }` or `{ system_options: {…} }`. */
  new(concept: ConceptKey, { panel_id = this.panel_id, onProgress }: CallOptions = {}): Promise<Open> {
    return notifying(PanelV2API.new({ panel_id, concept }), onProgress);
  }

  /** Has the cloud read the concept from the panel. */
  async refresh(concept: ConceptKey, options: RefreshOptions = {}): Promise<Open | StatusRecord> {
    const { panel_id = this.panel_id, additionalParams } = options;
    const body = { panel_id, concept, ...additionalParams };
    await this.reach(body.panel_id as Id, options);
    const answer = await PanelV2API.refresh(body);
    return this.finish('refresh', concept, answer, { ...options, panel_id: body.panel_id as Id });
  }

  /** Has the cloud send its copy to the panel. Resolves when the order is taken. */
  async restore(concept: ConceptKey, options: GatedOptions = {}): Promise<void> {
    const { panel_id = this.panel_id } = options;
    await this.reach(panel_id, options);
    await PanelV2API.restore({ panel_id, concept });
  }

  async delete(concept: ConceptKey, itemId: Id, options: NamedWriteOptions): Promise<Open | StatusRecord> {
    const { panel_id } = options;
    // Without an item the address would mean all of them.
    if (itemId === '' || itemId === null || itemId === undefined) throw new Error(`No item of ${concept} to delete`);
    await this.reach(panel_id, options);
    const answer = await PanelV2API.destroy({ panel_id, concept, item_id: itemId });
    return this.finish('delete', concept, answer, { ...options, panel_id });
  }

  /** An empty item id changes the record of a concept that is no list. */
  async update(concept: ConceptKey, sent: unknown, itemId: Id, options: NamedWriteOptions) {
    const { panel_id } = options;
    const { body, query } = takeFlag(concept, sent);
    await this.reachToWrite(panel_id, options);
    const item_id = itemId === '' ? undefined : itemId;
    const answer = await PanelV2API.update(body, { panel_id, concept, item_id, ...query });
    return this.finish('update', concept, answer, { ...options, panel_id });
  }

  async create(concept: ConceptKey, sent: unknown, options: NamedWriteOptions): Promise<Open | StatusRecord> {
    const { panel_id } = options;
    const { body, query } = takeFlag(concept, sent);
    await this.reachToWrite(panel_id, options);
    const answer = await PanelV2API.create(body, { panel_id, concept, ...query });
    return this.finish('create', concept, answer, { ...options, panel_id });
  }

  /** Has the cloud end its connection to the panel. */
  async disconnect(options: GatedOptions = {}): Promise<JobAnswer> {
    const { panel_id = this.panel_id, onProgress } = options;
    await this.reach(panel_id, options);
    return follow(await PanelV2API.disconnect({ panel_id }), onProgress);
  }

  /** Tells the panel what the end-user app may do. */
  async sendAppFeatures(panelId?: Id | null, options: GatedOptions = {}): Promise<JobAnswer> {
    const panel_id = panelId ?? this.panel_id;
    await this.reach(panel_id, options);
    return follow(await PanelV2API.sendAppFeatures({ panel_id }), options.onProgress);
  }

  /** The panel is fixed before the wait: the user may have gone on to another one by its end. */
  async reach(panelId: Id | null, { bypass }: GatedOptions): Promise<void> {
    await gate.ensureConnectionReady(panelId!, { bypass });
  }
  async reachToWrite(panelId: Id | null, options: GatedOptions): Promise<void> {
    if (!this.isSaving(panelId)) return this.reach(panelId, options);
    if (!isOffline(panelId)) throw 'system is not offline';
  }

  async finish(
    action: StatusRecord['action'],
    concept: ConceptKey,
    answer: Partial<JobAnswer>,
    { returnResults = true, additionalParams, panel_id, key, onProgress }: RefreshOptions,
  ): Promise<Open | StatusRecord> {
    const { job } = await follow(answer, onProgress);
    if (!returnResults) return { status: job.status, action, concept };
    return this.get(concept, { panel_id, additionalParams, key, onProgress });
  }

  /** An offline save of some panel is running. */
  get savingProgramming(): boolean {
    return Object.values(this.saving).some((count) => count > 0);
  }
  isSaving(panelId: Id | null): boolean {
    return (this.saving[panelId ?? ''] ?? 0) > 0;
  }
  /** Until the work has ended, creates and updates of that panel go to the cloud's copy, and only there. */
  async whileSaving<T>(panelId: Id | null, work: () => Promise<T>): Promise<T> {
    const { saving } = this;
    const id = panelId ?? '';
    saving[id] = (saving[id] ?? 0) + 1;
    try {
      return await work();
    } finally {
      saving[id]--;
    }
  }

  init(): void {
    this.updateKey();
  }
  updateKey(): void {
    this.sessionKey = Math.random() * Number.MAX_SAFE_INTEGER;
  }
  getSessionKey(): number {
    return this.sessionKey;
  }
}

export const PanelProgrammingService = service(PanelProgramming);
