import { lastRun } from '@/common/lib/last-run';
import { copy } from '@/common/lib/model';
import { findItem, isSameContent } from '@/common/programming/compare';
import { merging } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { expectedOf, isBeingAdded } from '@/common/programming/sending/underway';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { ref, shallowRef, watch } from 'vue';
import { type ItemKind, singleName } from './kind';
import { whyLocked } from './lock';

/** The item that is open in the editor: a stored or a new one. */
export function useOpenItem(panel: Panel, kind: ItemKind) {
  const { concept, beginsWireless } = kind;
  const name = singleName(concept);
  /** The open item. It stays until its closed editor has disappeared. */
  const current = shallowRef<Item>();
  const isOpen = ref(false);
  const title = ref('');
  /** Counts the openings. Each one gets a new dialog, even if the previous one is still sliding away. */
  const opened = ref(0);
  /**
   * Whether the open item can be edited. Once it can, this stays true, also when the hours of the user's role end: typed
   * text stays.
   */
  const mayEdit = ref(false);
  /** The open item as it was when its form was ready. What differs was typed since. */
  let begun: Item = {};
  let toRestore: Item | undefined;
  /** Called when the user turns to an item. One that is still being created must not replace it. */
  const choose = lastRun();

  const isEditable = (item: Item): boolean =>
    UserService.canEditProgramming() && kind.mayEdit?.(item) !== false && !whyLocked(panel.panel_id!);

  /** Names it as the panel has it, whatever is typed. To be called again when a send was refused. */
  function entitle(item: Item): void {
    const { name: known = '' } = findItem(expectedOf(panel, concept) as Item[], 'number', item.number) ?? item;
    title.value = item.isNew ? `New ${name}` : `${mayEdit.value ? 'Editing' : 'Viewing'} ${known as string}`;
  }

  function open(item: Item, typed?: Item): void {
    choose();
    item.isOpen = true;
    if (isBeingAdded(panel, concept, item)) delete item.isNew; // it is edited again while the panel gets it
    kind.opened?.(item);
    mayEdit.value = Boolean(typed) || isEditable(item);
    entitle(item);
    begun = copy(item);
    toRestore = typed;
    current.value = item;
    opened.value++;
    isOpen.value = true;
  }
  // A panel that is still getting its programming is locked only until then.
  watch(
    () => isOpen.value && isEditable(current.value!),
    (isPossible) => {
      if (!isPossible || mayEdit.value) return;
      mayEdit.value = true;
      entitle(current.value!);
    },
  );
  /** Called when the form of the open item is ready, and has filled in the fields that depend on others. */
  function ready(): void {
    const item = current.value!;
    begun = toRestore ? {} : copy(item);
    if (toRestore) merging(() => Object.assign(item, toRestore));
  }

  async function add(): Promise<void> {
    const isLate = choose();
    const creating = panel.newItem(concept, beginsWireless, false);
    try {
      const item = await Popups.busy(creating, `Creating ${name}...`, choose);
      if (isLate()) await panel.deleteItem(concept, item, false);
      else open(item);
    } catch (failure) {
      if (!isLate()) showFailure(failure, `Error creating ${name.toLowerCase()}.`);
    }
  }

  /** Whether something was typed into the open item. */
  function isTyped(): boolean {
    const item = current.value;
    if (!isOpen.value || !item || !mayEdit.value) return false;
    return panel.isDirty(concept, 'number', item.number) && !isSameContent(item, begun);
  }

  function hide(): void {
    isOpen.value = false;
  }
  /** Called when the editor has disappeared. */
  function hidden(): void {
    if (!isOpen.value) current.value = undefined;
  }

  return {
    current,
    isOpen,
    title,
    entitle,
    opened,
    mayEdit,
    choose,
    isEditable,
    open,
    ready,
    add,
    isTyped,
    hide,
    hidden,
  };
}
export type OpenItem = ReturnType<typeof useOpenItem>;
