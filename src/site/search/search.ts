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

/** The maker's staff search the records of all dealers, until they have chosen one. */
const searchedDealer = () =>
  UserService.isSupervisorAccessible() && !UserService.selectedDealer ? null : UserService.dealer_id;

/** The search page. Its kind and text are part of the address, so that "Back" from a result restores them. */
export function useGlobalSearch(form: Form) {
  const states = useStates();
  const given = useParams<{ criteria: string; parameter: string }>();
  const kind = ref(kindOf(given.criteria));
  const text = ref(given.parameter);
  const found = useSearch<object>();
  /** What the shown rows were searched for. */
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
      found.clear(); // they would look like results for the new text
      state.value = 'failed';
    }
  }

  /** A text that is too short counts as empty. */
  async function doSearch(): Promise<void> {
    const typed = text.value.trim();
    const parameter = typed.length < SHORTEST ? '' : typed;
    void states.rename({ criteria: kind.value ?? '', parameter });
    await run(parameter);
  }

  watch(text, () => {
    form.submitted = false; // no errors while the user is typing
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
    /** For Enter, which doesn't wait for the pause. */
    submit: () => (form.check() ? doSearch() : undefined),
    tryAgain: doSearch,
    addDealer,
  });
}
