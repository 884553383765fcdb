import { isUnanswered } from '@/common/api/http';
import { untilArrived } from '@/common/forms/failed-saves';
import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { editsOfItem, type ItemEdits } from '@/common/programming/item-edits';
import { numberInsteadOf } from '@/common/programming/items';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import { isOffline, isOnline } from '@/common/programming/panel-services';
import { newItems, settle } from '@/common/programming/sending/changes';
import { sendSettled } from '@/common/programming/sending/send';
import { isBeingAdded } from '@/common/programming/sending/underway';
import type { Item } from '@/common/programming/types';
import { orTellLater } from '@/common/session/cut-off';
import { systemOf } from '@/common/systems/current-system';
import { alerts } from '@/common/ui/alerts';
import { refusal, showFailure } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { showWork } from './first-connection';
import { type ItemKind, nameOf, singleName } from './kind';
import type { ListReading } from './list-reading';
import { whyLocked } from './lock';
import type { OpenItem } from './open-item';
import type { Unsent } from './unsent';

interface Parts {
  readonly editor: OpenItem;
  readonly unsent: Unsent;
  readonly list: ListReading;
  readonly announce: (text: string) => void;
}

/** Returns the function that sends the open item. */
export function useSending(panel: Panel, kind: ItemKind, { editor, unsent, list, announce }: Parts) {
  const { concept } = kind;
  const panelId = panel.panel_id!;
  const name = singleName(concept);
  const isLeft = lastRun()();

  /** For an offline panel the item is only saved in the cloud, and the editor closes at once. */
  async function write(item: Item, typed: ItemEdits): Promise<void> {
    const isSaving = !isOnline(panelId);
    const settled = settle(panel, concept, { number: item.number, toasts: isSaving, isSaving });
    async function send(): Promise<void> {
      try {
        await sendSettled(panel, settled, turnOf(panel, concept, item));
      } finally {
        // An earlier send may have added it, even if this one was refused.
        if (!newItems(settled, concept).length) delete typed.fields.isNew;
      }
    }
    if (!isSaving) return showWork(panelId, send(), `Saving ${name}...`);
    const saving = send();
    if (isOffline(panelId)) unsent.close();
    return saving;
  }

  /** The number that was offered may be taken on the panel, where the cloud doesn't know of it. */
  async function giveFreeNumber(item: Item): Promise<void> {
    const { number } = item;
    const free = await numberInsteadOf(panel, concept, number);
    if (isLeft() || !item.isNew || item.number !== number || free === number) return;
    item.number = free;
    alerts.push({
      type: 'warning',
      text: `The panel already has a ${name.toLowerCase()} ${number}. Send again with ${free}.`,
    });
  }

  /** Meanwhile the user may close the editor, continue typing or open another item. */
  return async function save(form: Form): Promise<void> {
    const item = editor.current.value;
    if (!item || !editor.isOpen.value) return; // a tap while the editor is already closing
    const lock = whyLocked(panelId);
    if (lock) throw refusal(lock);
    kind.finish?.(item);
    const sent = copy(item);
    const typed = editsOfItem(panel, concept, item);
    if (isBeingAdded(panel, concept, item)) typed.fields.isNew = true; // it comes back as that, should it be refused
    const whenSent = kind.whenSent?.(item);
    const isStillOpen = () => editor.isOpen.value && toRaw(editor.current.value) === toRaw(item);
    const ended = unsent.begin(sent, typed);
    announce('');
    // A phone closes the app without asking.
    const inDoubt = `${name} ${nameOf(sent)} of ${systemOf(panelId)?.name} may not have been saved`;
    try {
      await orTellLater(inDoubt, () => write(item, typed));
    } catch (failure) {
      if (isUnanswered(failure)) list.noteBehind();
      await untilArrived();
      if (isLeft()) return unsent.offerBack(typed, failure);
      if (isStillOpen()) editor.entitle(item);
      if (isStillOpen() && item.isNew) giveFreeNumber(item).catch(log.debug);
      if (isStillOpen() && showRefusals(form, failure)) return void form.check();
      const text = `Error saving ${name.toLowerCase()}${isStillOpen() ? '' : ` ${nameOf(sent)}`}.`;
      const tell = () => showFailure(failure, text);
      tell();
      if (!isStillOpen()) unsent.giveBack(typed, tell);
      return;
    } finally {
      ended();
    }
    whenSent?.();
    announce(`${name} ${nameOf(sent)} ${isOffline(panelId) ? 'saved' : 'sent'}`);
    if (isStillOpen() && !panel.isDirty(concept, 'number', item.number)) unsent.close();
    await list.refreshAfter();
  };
}
