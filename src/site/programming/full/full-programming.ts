import type { ConceptKey } from '@/common/config/panel-concepts';
import { useForm } from '@/common/forms/form';
import { itemsOf } from '@/common/programming/concepts';
import { until, useRafFn } from '@vueuse/core';
import { computed, nextTick, reactive, ref } from 'vue';
import { useIsWide } from '../../shell/layout';
import { useProgrammingSession } from '../session/session';
import { type Card, cardsOf, errorsOf, isWrong } from './cards';
import { openOnly } from './list-view';

const sum = (numbers: readonly number[]) => numbers.reduce((total, one) => total + one, 0);

/** Full programming: everything on a panel, with one card for each concept. */
export function useFullProgramming() {
  const session = useProgrammingSession();
  const { panel } = session;
  const form = useForm();
  const isWide = useIsWide().value;

  const all = cardsOf(panel);
  // On a phone all cards are closed at first, and so serve as an index.
  const open = reactive(new Set<ConceptKey>(isWide ? all.map(({ concept }) => concept) : []));

  // The first card can already be used while the others are read and drawn.
  const drawn = ref(1);
  const { pause } = useRafFn(() => {
    if (session.isWhole) drawn.value = isWide ? drawn.value + 1 : all.length;
    if (drawn.value >= all.length) pause();
  });

  const cards = computed(() =>
    all.map((card) => ({
      ...card,
      errors: errorsOf(panel, card.concepts),
      changes: sum(card.concepts.map((concept) => session.changes.get(concept) ?? 0)),
    })),
  );
  const errors = computed(() => sum(cards.value.map((card) => card.errors)));
  const changes = computed(() => sum([...session.changes.values()]));

  /** On a phone, a card that is opened moves to the top. */
  function toggle(card: Card, isOpen: boolean): void {
    if (!isOpen) open.delete(card.concept);
    else if (isWide) open.add(card.concept);
    else void jumpTo(card);
  }

  async function jumpTo({ concept }: Card): Promise<void> {
    await until(() => session.isWhole).toBe(true);
    drawn.value = all.length;
    open.add(concept);
    await nextTick();
    const card = document.getElementById(`${concept}_panel`);
    card?.scrollIntoView();
    card?.querySelector('button')?.focus({ preventScroll: true });
  }

  /** The error may be in a closed item, on another page of its list. So this opens that item. */
  async function leadToError(): Promise<void> {
    const card = cards.value.find((one) => one.errors);
    if (!card) return;
    for (const concept of card.concepts) {
      const item = itemsOf(panel, concept)?.find((one) => isWrong(panel, concept, one));
      if (item) openOnly(panel, concept, item);
    }
    await jumpTo(card);
    form.check();
  }

  return reactive({ panel, all, cards, open, drawn, errors, changes, toggle, jumpTo, leadToError });
}
