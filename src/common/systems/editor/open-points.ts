import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';
import { saysSame } from '@/common/lib/record-edits';
import { panelServices } from '@/common/programming/panel-services';
import { type Alert, alerts } from '@/common/ui/alerts';
import { watch } from 'vue';
import type { LoadedPanel } from '../control-system-model';

interface Point {
  readonly text: string;
  readonly end: () => void;
}

/** What still has to be done after saves. The message about each point closes once it is done. */
class OpenPoints {
  points = new Map<string, Point>();
  /** The panels as they are in truth, where their records say something else already. */
  panels = new Map<Id, PanelState>();
  signedOut(): void {
    this.points.clear();
    this.panels.clear();
  }
}
const open = service(OpenPoints);

export function closePoint(about: string): void {
  open.points.get(about)?.end();
  open.points.delete(about);
}
export function tellPoint(about: string, alert: Alert & { text: string }): void {
  if (open.points.get(about)?.text === alert.text) return;
  closePoint(about);
  const until = new Promise<void>((end) => open.points.set(about, { text: alert.text, end }));
  const closed = () => {
    open.points.delete(about);
    alert.closed?.();
  };
  alerts.push({ ...alert, stays: true, until, closed });
}

export type PanelState = Pick<LoadedPanel, 'serial_number' | 'comm_type'>;

/** To be called after a save. `before` is what was stored, if the panel had connected. */
export function tellUnsent(name: string | null, panel: LoadedPanel, before?: PanelState): void {
  const id = panel.id!;
  const about = `panel ${id}`;
  const was = open.panels.get(id) ?? before;
  const isReplaced = was && !saysSame(was.serial_number, panel.serial_number);
  if (!was || (!isReplaced && saysSame(was.comm_type, panel.comm_type))) {
    open.panels.delete(id);
    return closePoint(about);
  }
  open.panels.set(id, was);
  const text = isReplaced
    ? 'The new panel does not have the programming of the old one yet. Full Programming sends it, with the Send button.'
    : 'The panel itself may still report as before. Full Programming changes its communication.';
  tellPoint(about, { type: 'warning', title: name ?? undefined, text, closed: () => open.panels.delete(id) });
  if (!isReplaced) return;
  const stop = watch(
    () => panelServices.hasBeenEstablished(id),
    (isConnected) => {
      if (!isConnected) return;
      stop();
      open.panels.delete(id);
      closePoint(about);
    },
  );
}
