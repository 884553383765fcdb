import { titlecase } from '@/common/filters/text';
import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { watchDebounced } from '@vueuse/core';
import { computed, reactive, ref, shallowRef, watch } from 'vue';
import { HITS } from './hits';
import { type Kind, kindOf } from './kinds';
import { useSearch } from './use-search';

export const SHORTEST = 3;
const PAUSE = 1000;

/** The maker's staff look through all dealers until they have chosen one. */
const searchedDealer = () =>
  UserService.isSupervisorAccessible() && !UserService.selectedDealer ? null : UserService.dealer_id;

/** Kind and text stand in the address, so "Back" from a hit finds them as they were left. */
export function useGlobalSearch(form: Form) {
  const states = useStates();
  const given = useParams<{ criteria: string; parameter: string }>();
  const kind = ref(kindOf(given.criteria));
  const text = ref(given.parameter);
  const found = useSearch<object>();
  /** What the rows were asked for. */
  const asked = shallowRef<{ kind: Kind; text: string; columns: ReturnType<(typeof HITS)[Kind]['columns']> }>();
  const state = ref<'busy' | 'done' | 'failed'>('done');

  async function run(parameter: string): Promise<void> {
    if (!kind.value || !parameter) {
      found.clear();
      asked.value = undefined;
      return;
    }
    const hits = HITS[kind.value];
    if (kind.value !== asked.value?.kind) found.clear();
    asked.value = { kind: kind.value, text: parameter, columns: hits.columns() };
    state.value = 'busy';
    try {
      if (await found.search((onRows) => hits.find(searchedDealer(), parameter, onRows))) state.value = 'done';
    } catch (failure) {
      log.error('The search failed', failure);
      found.clear(); // they would stand there as hits of the new text
      state.value = 'failed';
    }
  }

  /** A text too short counts as none. */
  async function doSearch(): Promise<void> {
    const typed = text.value.trim();
    const parameter = typed.length < SHORTEST ? '' : typed;
    void states.rename({ criteria: kind.value ?? '', parameter });
    await run(parameter);
  }

  watch(text, () => {
    form.submitted = false; // nothing is wrong while somebody types
  });
  watchDebounced(
    text,
    () => {
      form.submitted = true;
      if (text.value.trim() !== asked.value?.text) void doSearch();
    },
    { debounce: PAUSE },
  );
  watch(kind, doSearch);
  void run(text.value.trim());

  async function addDealer(): Promise<void> {
    await states.go('app.dealer.settings-new', { dealer_id: 'new' });
  }

  return reactive({
    kind,
    text,
    rows: found.rows,
    asked,
    state,
    /** The name of what was searched. */
    place: computed(() => {
      if (asked.value?.kind === 'Users' && UserService.displayDealerOptions) return 'App Users';
      return titlecase(asked.value?.kind);
    }),
    /** Enter doesn't wait for the pause. */
    submit: () => (form.check() ? doSearch() : undefined),
    tryAgain: doSearch,
    addDealer,
  });
}
