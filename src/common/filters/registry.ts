import * as business from './business';
import * as dates from './dates';
import * as links from './links';
import * as lists from './lists';
import * as marks from './marks';
import * as numbers from './numbers';
import * as people from './people';
import * as services from './services';
import * as systems from './systems';
import * as text from './text';
import * as times from './times';

const byName = {
  ...business,
  ...dates,
  ...links,
  ...lists,
  ...marks,
  ...numbers,
  ...people,
  ...services,
  ...systems,
  ...text,
  ...times,
};

export type FilterName = keyof typeof byName;
export type Filter = (value: unknown, ...more: unknown[]) => unknown;

/**
 * All filters by name, for tables and definitions that name a filter as text. Other code imports a filter from its own
 * file.
 */
export const filters = byName as unknown as Readonly<Record<FilterName, Filter>>;
