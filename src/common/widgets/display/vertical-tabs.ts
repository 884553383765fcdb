import type { InjectionKey, Ref } from 'vue';

export interface VerticalTab {
  readonly id: string;
  readonly look: { readonly heading: string; readonly icon?: string };
}

/** What a set of tabs offers the tabs in it. */
export const TABS: InjectionKey<{
  readonly active: Ref<string | undefined>;
  add(tab: VerticalTab): void;
  remove(tab: VerticalTab): void;
}> = Symbol('tabs');
