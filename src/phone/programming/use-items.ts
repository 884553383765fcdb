import { log } from '@/common/lib/log';
import { countOf } from '@/common/connections/progress-of-sending';
import { itemsOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isOffline } from '@/common/programming/panel-services';
import { UserService } from '@/common/session/user-service';
import { refusal } from '@/common/ui/failures';
import { computed, reactive, ref } from 'vue';
import { scanSerial } from '../shell/scan-serial';
import { useDeleting } from './items/deleting';
import { useFirstConnection } from './items/first-connection';
import { type ItemKind, nameOf, singleName } from './items/kind';
import { useListReading } from './items/list-reading';
import { isConnected, whyLocked } from './items/lock';
import { useOpenItem } from './items/open-item';
import { useSending } from './items/sending';
import { useUnsent } from './items/unsent';

/** A list of a panel's programming. One item at a time can be edited, and is sent alone. */
export function useItems(panel: Panel, kind: ItemKind) {
  const { concept } = kind;
  const panelId = panel.panel_id!;
  const editor = useOpenItem(panel, kind);
  const unsent = useUnsent(panel, concept, editor);
  const connection = useFirstConnection(panel, concept);
  const list = useListReading(panel, kind, editor.isOpen, connection.readConnected);

  /** What has just been done, for screen readers. */
  const announcement = ref('');
  const announce = (text: string) => void (announcement.value = text);
  const save = useSending(panel, kind, { editor, unsent, list, announce });
  const remove = useDeleting(panel, kind, { choose: editor.choose, unsent, list, announce });

  /** Called when the editor has disappeared. */
  function closed(): void {
    editor.hidden();
    unsent.reopen();
    list.catchUp().catch(log.debug);
  }

  let isScanning = false;
  async function scan(field: string): Promise<void> {
    if (isScanning) throw refusal('An error occurred while scanning the barcode.');
    isScanning = true;
    const serial = await scanSerial();
    isScanning = false;
    if (serial && editor.current.value) editor.current.value[field] = serial;
  }

  return reactive({
    panel,
    concept,
    name: singleName(concept),
    nameOf,
    items: computed(() => itemsOf(panel, concept) ?? []),
    /** False while the rest of a long list is being read. */
    isWhole: computed(() => !panel.rest[concept]),
    readSoFar: computed(() => panel.readSoFar[concept]),
    /** How many more items can be added. Undefined until that is known. */
    available: computed(() => panel.itemsAvailable(concept)),
    mayAdd: computed(
      () =>
        UserService.canAddProgramming() &&
        kind.mayEdit?.({}) !== false &&
        (panel.itemsAvailable(concept) ?? 0) > 0 &&
        !whyLocked(panelId) &&
        (isConnected(panelId) || isOffline(panelId)),
    ),
    mayDelete: computed(() => UserService.canDeleteProgramming() && kind.mayEdit?.({}) !== false),
    add: () => unsent.hold(editor.add),
    remove,
    refresh: list.refresh,
    announcement,

    current: editor.current,
    isOpen: editor.isOpen,
    opened: editor.opened,
    title: editor.title,
    mayEdit: editor.mayEdit,
    isSending: unsent.isSending,
    open: editor.open,
    ready: editor.ready,
    scan,
    save,
    close: unsent.close,
    leave: unsent.leave,
    closed,

    /** Else the item is only saved in the cloud. */
    sends: computed(() => !isOffline(panelId)),
    isConnected: computed(() => isConnected(panelId)),
    mustConnect: connection.mustConnect,
    triggerInitialConnect: connection.triggerInitialConnect,
    isSendingAll: computed(() => PanelProgrammingService.isSendingAll(panelId)),
    /** How much of that the panel has, if it is known. */
    sent: computed(() => countOf(panelId)),
  });
}
export type Items = ReturnType<typeof useItems>;
