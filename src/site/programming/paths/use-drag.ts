import type Sortable from 'sortablejs';
import { onBeforeUnmount, onMounted, type ShallowRef } from 'vue';

/** Lets the user drag the entries of a list by their handles. `move` says which one goes where. */
export function useDrag(list: Readonly<ShallowRef<HTMLElement | null>>, move: (from: number, to: number) => void) {
  let sortable: Sortable | undefined;
  let next: ChildNode | null = null;

  onMounted(async () => {
    const { default: library } = await import('sortablejs');
    if (!list.value) return;
    sortable = library.create(list.value, {
      draggable: '.entry',
      handle: '.handle',
      animation: 150,
      onStart({ item }) {
        next = item.nextSibling;
      },
      onEnd({ item, from, oldDraggableIndex, newDraggableIndex }) {
        from.insertBefore(item, next); // Vue itself draws the new order
        move(oldDraggableIndex!, newDraggableIndex!);
      },
    });
  });
  onBeforeUnmount(() => sortable?.destroy());
}
