import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { browserCipher } from '@/common/device/cipher';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { Panel } from '@/common/programming/panel';
import type { Unread } from '@/common/programming/restoring/restore';
import type { ConceptValues } from '@/common/programming/types';
import { lostAtSignOut } from '@/common/session/may-sign-out';
import { ownList } from '@/common/session/own-list';

/** Where the programming comes from that a panel is to get. */
export interface Origin {
  /** It is that of the panel which this one has replaced. */
  readonly isOfReplaced: boolean;
  /** Set if that panel could not be read before. */
  readonly unread?: Unread;
}
interface Unsent extends Partial<Origin> {
  readonly panelId: Id;
  /** What the panel is to get, if that exists only here. Encrypted, as it contains codes and keys. */
  readonly sealed?: string;
}
export interface KeptProgramming extends Origin {
  readonly panelId: Id;
  readonly content: ConceptValues;
  /** What was edited in it was like this before. */
  readonly before?: ConceptValues;
}

/**
 * The panels that this user is connecting for the first time, replacing or restoring, until they have all that was to be
 * sent to them. A first connection replaces the cloud's copy, so what is to be sent is kept here, too. This outlasts the
 * end of the program.
 */
export function unsentPanels() {
  const panels = ownList<Unsent>('unsent panels', ({ panelId }) => panelId);
  const find = (panelId: Id) => panels.all().find((one) => sameId(one.panelId, panelId));
  return {
    all: (): Id[] => panels.all().map(({ panelId }) => panelId),
    has: (panelId: Id): boolean => find(panelId) !== undefined,
    add(panelId: Id): void {
      if (!find(panelId)) panels.add({ panelId });
    },
    drop: panels.drop,

    /** A browser that can't encrypt keeps nothing. */
    async keep(panel: Panel, { isOfReplaced, unread }: Origin): Promise<void> {
      const valuesOf = (from: object, concepts: readonly ConceptKey[]) =>
        Object.fromEntries(
          concepts.map((concept) => [concept, (from as Partial<Record<ConceptKey, unknown>>)[concept]]),
        );
      const content = valuesOf(panel, panel.concepts!);
      const edited = panel.concepts!.filter((concept) => panel.isDirty(concept));
      const before = valuesOf(panel.pristine, edited);
      try {
        const sealed = await browserCipher.encrypt(JSON.stringify({ content, before }));
        panels.add({ panelId: panel.panel_id!, isOfReplaced, unread, sealed });
      } catch (failure) {
        log.debug('This browser can not keep programming', failure);
      }
    },
    keeps: (panelId: Id): boolean => find(panelId)?.sealed !== undefined,
    /** Undefined if nothing is kept that can be decrypted. */
    async read(panelId: Id): Promise<KeptProgramming | undefined> {
      const { sealed, isOfReplaced = false, unread } = find(panelId) ?? {};
      if (!sealed) return undefined;
      try {
        const kept = JSON.parse(await browserCipher.decrypt(sealed)) as Pick<KeptProgramming, 'content' | 'before'>;
        return { panelId, isOfReplaced, unread, ...kept };
      } catch (failure) {
        log.debug('The kept programming can not be read', failure);
        return undefined;
      }
    },
    /** Who signs out leaves no codes behind. The next sign-in still tells which panels were not finished. */
    forgetProgramming(): void {
      for (const { panelId, sealed } of panels.all()) if (sealed) panels.add({ panelId });
    },
  };
}

lostAtSignOut.add(() => unsentPanels().all().some(unsentPanels().keeps));
