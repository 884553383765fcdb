import { isBlank } from '@/common/lib/model';
import type { StateChange } from '@/common/router/router';
import { JobFailure, JobService, type OnProgress, plainNotice } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { PanelV2API } from '@/common/api/panels';
import type { UntypedRecord } from '@/common/api/resource';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { plainApostrophes } from '@/common/lib/search-text';
import { service } from '@/common/lib/service';
import { singleFlight } from '@/common/lib/single-flight';
import { panelServices, isPrepared } from './panel-services';
import { itemKeyOf } from './item-keys';

/** Every call names its panel, as the user may have opened another one meanwhile. */
interface CallOptions {
  readonly panel_id: Id | null;
  /**
   * The result of `getSessionKey` when the work began. Once the user has left that screen, further calls fail with
   * "STALE_STATE_CALL".
   */
  readonly key?: number;
  readonly onProgress?: OnProgress;
}
interface GatedOptions extends CallOptions {
  /** Skips the question whether to connect for the first time. */
  readonly bypass?: boolean;
  /** It belongs to a change that has its turn. */
  readonly hasTurn?: boolean;
}
interface WriteOptions extends GatedOptions {
  /** Reads the concept again afterwards and returns it. Otherwise returns a `StatusRecord`. */
  readonly returnResults?: boolean;
  /** Only changes the cloud's copy. */
  readonly isSaving?: boolean;
}
interface RefreshOptions extends WriteOptions {
  readonly additionalParams?: UntypedRecord;
}
interface ReadOptions extends CallOptions {
  readonly additionalParams?: UntypedRecord;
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

/** Parameters for data that the cloud otherwise leaves out. */
const ALSO: Partial<Record<ConceptKey, UntypedRecord>> = {
  device_informations: { gy_door: true },
  output_groups: { gy_door: true },
  user_codes: { include_storage_details: true },
};

const queryOf = (concept: ConceptKey, panel_id: Id | null, page = 1, page_size = PAGE_SIZE, more?: UntypedRecord) => ({
  panel_id,
  page,
  page_size,
  ...more,
  ...ALSO[concept],
  concept,
});

const unwrap = (concept: ConceptKey, rows: readonly UntypedRecord[]) =>
  rows.map((row) => row[itemKeyOf(concept) ?? concept]).filter((item) => item !== undefined);

/**
 * Prepares an item for sending. Curly apostrophes become plain ones, as panels know no others. A user's card is only
 * written if the sender has marked the item.
 */
function prepared(concept: ConceptKey, sent: unknown): { body: UntypedRecord; query: UntypedRecord } {
  const body = JSON.parse(plainApostrophes(JSON.stringify(sent))) as UntypedRecord;
  const { user_code, ...rest } = body as { user_code?: UntypedRecord };
  if (concept !== 'user_codes' || !user_code?.setCredentialQueryFlag) return { body, query: {} };
  const { setCredentialQueryFlag: _, ...item } = user_code;
  return { body: { ...rest, user_code: item }, query: { use_credential: true } };
}

/** Resolves when the panel has finished the job. */
async function follow(answer: Partial<JobAnswer>, onProgress?: OnProgress): Promise<JobAnswer> {
  const { job } = answer;
  if (!job?.uuid?.trim() || job.status === 'error') throw new JobFailure(answer);
  return JobService.process(job.uuid, onProgress);
}

/**
 * A panel that refuses an order may have been replaced meanwhile, or have come online for the first time: its record
 * tells. Without that, it would refuse all further orders, too.
 */
const lookAgain = singleFlight(String, async (panelId: Id) => {
  if (panelServices.systemOf(panelId)) await panelServices.systemChanged(panelId);
});

async function whileCounted<T>(counts: Record<Id, number>, panelId: Id | null, work: () => Promise<T>): Promise<T> {
  const id = panelId ?? '';
  counts[id] = (counts[id] ?? 0) + 1;
  try {
    return await work();
  } finally {
    counts[id]--;
  }
}

/**
 * The calls to the cloud about a panel's programming. Calls that have to reach the panel wait until it is connected.
 */
class PanelProgramming {
  /** Several screens can share one programming session: tells whether it goes on at the next state. */
  staysOpen?: (change: Pick<StateChange, 'next' | 'nextParams'>) => boolean;
  sessionKey = 0;
  /**
   * The number of running sends of the whole programming, by panel. With one running, a first connection loses nothing.
   */
  sendingAll: Record<Id, number> = {};

  /** The whole concept: `{ zone_informations: […] }` or `{ system_options: {…} }`. */
  async get(concept: ConceptKey, options: ReadOptions): Promise<UntypedRecord> {
    const { panel_id, additionalParams, key, onProgress } = options;
    const { pageNumber = 1, pageSize = PAGE_SIZE } = options;
    const read = async (page: number) => {
      if (this.isStale(key)) throw 'STALE_STATE_CALL';
      return PanelV2API.index(queryOf(concept, panel_id, page, pageSize, additionalParams));
    };
    const items: unknown[] = [];
    try {
      // Most lists have only one page. Further pages of long lists are read several at a time.
      for (let page = pageNumber, count = 1; ; page += count, count = SIDE_BY_SIDE) {
        const answers = await Promise.all(Array.from({ length: count }, (_, place) => read(page + place)));
        for (const [place, answer] of answers.entries()) {
          const rows = answer.array_data as UntypedRecord[] | undefined;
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

  /** Asks for the first page of each concept before it is needed. */
  prefetch(panelId: Id, concepts: readonly ConceptKey[]): void {
    for (const concept of concepts) PanelV2API.index.prefetch(queryOf(concept, panelId));
  }

  /** An empty record: `{ zone_information: {…} }` or `{ system_options: {…} }`. */
  new(concept: ConceptKey, { panel_id, onProgress }: CallOptions): Promise<UntypedRecord> {
    return withProgress(PanelV2API.new({ panel_id, concept }), onProgress);
  }

  /** Makes the cloud read the concept from the panel. */
  async refresh(concept: ConceptKey, options: RefreshOptions): Promise<UntypedRecord | StatusRecord> {
    const { panel_id, additionalParams, key } = options;
    try {
      await this.reach(options, options.hasTurn);
      const answer = await PanelV2API.refresh({ panel_id, concept, ...additionalParams });
      return await this.finish('refresh', concept, answer, options);
    } catch (failure) {
      // A panel may answer after minutes, when its message would be taken for one about the next system.
      throw this.isStale(key) ? 'STALE_STATE_CALL' : failure;
    }
  }

  /** Whether the user has left the screen for which something is read. */
  isStale(key?: number): boolean {
    return key !== undefined && key !== this.sessionKey;
  }

  /** Makes the cloud send its copy to the panel. */
  async restore(concept: ConceptKey, options: GatedOptions): Promise<void> {
    await this.reach(options);
    await follow(await PanelV2API.restore({ panel_id: options.panel_id, concept }), options.onProgress);
  }

  async delete(concept: ConceptKey, itemId: Id, options: WriteOptions): Promise<UntypedRecord | StatusRecord> {
    const { panel_id } = options;
    // Without an item, the address would be that of the whole list.
    if (isBlank(itemId)) throw new Error(`No item of ${concept} to delete`);
    if (!isPrepared(panel_id)) await this.reach(options, true);
    const answer = await PanelV2API.destroy({ panel_id, concept, item_id: itemId });
    return this.finish('delete', concept, answer, options);
  }

  /** For a concept that is not a list, the item id is an empty text. */
  async update(concept: ConceptKey, sent: unknown, itemId: Id, options: WriteOptions) {
    const { panel_id } = options;
    const { body, query } = prepared(concept, sent);
    await this.reachToWrite(options);
    const item_id = itemId === '' ? undefined : itemId;
    const answer = await PanelV2API.update(body, { panel_id, concept, item_id, ...query });
    return this.finish('update', concept, answer, options);
  }

  async create(concept: ConceptKey, sent: unknown, options: WriteOptions): Promise<UntypedRecord | StatusRecord> {
    const { panel_id } = options;
    const { body, query } = prepared(concept, sent);
    await this.reachToWrite(options);
    const answer = await PanelV2API.create(body, { panel_id, concept, ...query });
    return this.finish('create', concept, answer, options);
  }

  /** Makes the cloud end its connection to the panel. */
  async disconnect(options: GatedOptions): Promise<JobAnswer> {
    const { panel_id, onProgress } = options;
    await this.reach(options);
    return follow(await PanelV2API.disconnect({ panel_id }), onProgress);
  }

  /** Sends the panel the features that the end-user app may use. */
  async sendAppFeatures(panel_id: Id | null, options: Omit<GatedOptions, 'panel_id'> = {}): Promise<JobAnswer> {
    await this.reach({ ...options, panel_id });
    return follow(await PanelV2API.sendAppFeatures({ panel_id }), options.onProgress);
  }

  async reach({ panel_id, bypass }: GatedOptions, hasTurn = false): Promise<void> {
    await panelServices.ensureConnectionReady(panel_id!, { bypass, hasTurn });
  }
  async reachToWrite(options: WriteOptions): Promise<void> {
    if (!options.isSaving) await this.reach(options, true);
  }

  async finish(
    action: StatusRecord['action'],
    concept: ConceptKey,
    answer: Partial<JobAnswer>,
    { returnResults = true, additionalParams, panel_id, key, onProgress }: RefreshOptions,
  ): Promise<UntypedRecord | StatusRecord> {
    const following = follow(answer, onProgress);
    following.catch(() => void lookAgain(panel_id!));
    const { job } = await following;
    if (!returnResults) return { status: job.status, action, concept };
    return this.get(concept, { panel_id, additionalParams, key, onProgress });
  }

  isSendingAll(panelId: Id | null): boolean {
    return (this.sendingAll[panelId ?? ''] ?? 0) > 0;
  }
  whileSendingAll<T>(panelId: Id | null, work: () => Promise<T>): Promise<T> {
    return whileCounted(this.sendingAll, panelId, work);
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
