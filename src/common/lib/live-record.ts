import { reactive } from 'vue';
import { same } from './model';

class LiveRecord {
  constructor() {
    // So `this` is the reactive record from the first line of the classes below.
    return reactive(this);
  }
}

/**
 * For the model of a cloud's record that is made by `new` and fills itself: `class Customer extends liveRecord<Row>()`.
 * The fields stand beside the operations, and what arrives late is seen. Who sends or copies it gets the fields alone.
 */
export const liveRecord = <Fields extends object>() => LiveRecord as unknown as new () => Partial<Fields>;

/**
 * Takes over what the cloud holds now. With `sent`, what was typed since sending stays; lists are always the cloud's, as
 * it numbers what is new in them.
 */
export function takeOver<Fields extends object>(record: Fields, now: Fields, sent?: Fields): void {
  for (const name of Object.keys(now) as (keyof Fields)[]) {
    const isTyped = sent && !Array.isArray(now[name]) && !same(record[name], sent[name]);
    if (!isTyped) record[name] = now[name];
  }
}
