import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { browserCipher } from '@/common/device/cipher';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { Panel } from '@/common/programming/panel';
import type { Unread } from '@/common/programming/restoring/restore';
import type { ConceptValues } from '@/common/programming/types';
import { ownList } from '@/common/session/own-list';

/** Where the programming comes from that a panel is to get. */
export interface Origin {
  /** It is that of the panel which this one has replaced. */
  readonly isOfReplaced: boolean;
  /** Set if that panel could not be read before. */
  readonly unread?: Unread;
}
interface Sealed extends Origin {
  readonly panelId: Id;
  /** Encrypted, as it contains codes and keys. */
  readonly content: string;
}
export interface KeptProgramming extends Omit<Sealed, 'content'> {
  readonly content: ConceptValues;
}

/**
 * What panels are to get after their first connection, which replaces the cloud's copy. It outlasts the end of the
 * program, until the panel has all of it.
 */
export const keptProgramming = () => ownList<Sealed>('unsentProgramming', ({ panelId }) => panelId);

export const isKept = (panelId: Id): boolean =>
  keptProgramming()
    .all()
    .some((one) => sameId(one.panelId, panelId));

/** A browser that can't encrypt keeps nothing. */
export async function keepProgramming(panel: Panel, { isOfReplaced, unread }: Origin): Promise<void> {
  const kept = keptProgramming();
  const values = Object.fromEntries(
    panel.concepts!.map((concept) => [concept, (panel as Partial<Record<ConceptKey, unknown>>)[concept]]),
  );
  try {
    const content = await browserCipher.encrypt(JSON.stringify(values));
    kept.add({ panelId: panel.panel_id!, isOfReplaced, unread, content });
  } catch (failure) {
    log.debug('This browser can not keep programming', failure);
  }
}

/** Undefined if there is none that can be decrypted. */
export async function readKept(panelId: Id): Promise<KeptProgramming | undefined> {
  const sealed = keptProgramming()
    .all()
    .find((one) => sameId(one.panelId, panelId));
  if (!sealed) return undefined;
  try {
    return { ...sealed, content: JSON.parse(await browserCipher.decrypt(sealed.content)) as ConceptValues };
  } catch (failure) {
    log.debug('The kept programming can not be read', failure);
    return undefined;
  }
}
