import { reactive } from 'vue';
import { same } from './model';

class LiveRecord {
  constructor() {
    // Makes `this` reactive in all subclasses, from the first line of their constructors.
    return reactive(this);
  }
}

/**
 * The base class for models of the cloud's records: `class Customer extends liveRecord<Row>()`. Instances are reactive,
 * so data that arrives late appears on the screen. Copying or sending one includes only the fields, not the methods.
 */
export const liveRecord = <Fields extends object>() => LiveRecord as unknown as new () => Partial<Fields>;

/**
 * Updates a record with the cloud's data. With `sent`, text typed since then stays. Lists are always replaced, as the
 * cloud gives new entries their ids.
 */
export function updateFrom<Fields extends object>(record: Fields, now: Fields, sent?: Fields): void {
  for (const name of Object.keys(now) as (keyof Fields)[]) {
    const isTyped = sent && !Array.isArray(now[name]) && !same(record[name], sent[name]);
    if (!isTyped) record[name] = now[name];
  }
}
