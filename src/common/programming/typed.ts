import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy, same } from '@/common/lib/model';
import { findItem } from './compare';
import { begun, itemsOf, merging, pristineOf, recordOf } from './concepts';
import type { Panel } from './panel';
import type { Item } from './types';

/** What was typed into an item, or into the record of a concept that is no list: enough to type it again. */
export interface Typed {
  readonly concept: ConceptKey;
  readonly number?: Item['number'];
  readonly fields: Item;
}

/** Beside what the definition calls a password: these are kept nowhere. */
const SECRETS = ['code', 'user_pin', 'passphrase', 'crypt_key'];

/** What differs from the panel's own copy. Of a new item that is all. */
export function typedInto(panel: Panel, concept: ConceptKey, item: Item): Typed {
  const { number, isOpen: _, ...fields } = item;
  const held = pristineOf(panel, concept);
  const known = Array.isArray(held) ? findItem(held as Item[], 'number', number) : held;
  const before = item.isNew ? undefined : known;
  const typed = Object.entries(fields).filter(([field, value]) => !same(value, before?.[field]));
  return { concept, number, fields: copy(Object.fromEntries(typed)) };
}

/** To outlive the session. */
export function withoutSecrets(panel: Panel, { concept, number, fields }: Typed): Typed {
  const isSecret = (field: string) =>
    SECRETS.includes(field) || panel.getFieldMeta(concept, field)?.DISPLAY.Data_Type === 'Password';
  return { concept, number, fields: Object.fromEntries(Object.entries(fields).filter(([field]) => !isSecret(field))) };
}

/** What the panel has lost meanwhile is not added behind the user's back. */
export function typeAgain(panel: Panel, { concept, number, fields }: Typed): void {
  const items = itemsOf(panel, concept);
  if (items && fields.isNew) {
    const item = { ...fields, number };
    begun.add(item);
    items.push(item);
    return;
  }
  const item = items ? findItem(items, 'number', number) : recordOf(panel, concept);
  if (!item) return;
  merging(() => Object.assign(item, fields));
  if (items) panel.touch(concept, number);
}
