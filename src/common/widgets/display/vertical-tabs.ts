/*
 * Gives an injected object its type: a ref that is undefined while no tab is active, and two
 * functions that take the whole tab.
 */
import type { InjectionKey, Ref } from 'vue';

export interface VerticalTab {
  readonly id: string;
  readonly look: { readonly heading: string; readonly icon?: string };
}

/** Passed from `vertical-tabset` to its tabs. */
export const TABS: InjectionKey<{
  readonly active: Ref<string | undefined>;
  add(tab: VerticalTab): void;
  remove(tab: VerticalTab): void;
}> = Symbol('tabs');
