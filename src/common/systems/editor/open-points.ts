import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { followToEnd, unfollow } from '@/common/jobs/follow-to-end';
import { service } from '@/common/lib/service';
import { MINUTE } from '@/common/lib/time-spans';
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
  /** The panels as they are in truth, as long as there is a point about them: their records say something else. */
  panels = new Map<Id, PanelState>();
  signedOut(): void {
    this.points.clear();
    this.panels.clear();
  }
}
const open = service(OpenPoints);

export function closePoint(about: string): void {
  const point = open.points.get(about);
  open.points.delete(about);
  unfollow(about);
  point?.end();
}

/** Tells what has to be done, until `isOver` is true or `closePoint` is called. Does nothing if this is still being told. */
export function tellPoint(about: string, alert: Alert & { text: string }, isOver = () => false): void {
  const { text } = alert;
  if (open.points.get(about)?.text === text) return;
  closePoint(about);
  const until = new Promise<void>((over) => {
    const stop = watch(isOver, (is) => is && closePoint(about));
    open.points.set(about, { text, end: () => (stop(), over()) });
  });
  alerts.push({ ...alert, stays: true, until, closed: () => closePoint(about) });
}

/** Whether somebody has connected the panel by now, maybe on another device. */
async function askConnected(id: Id): Promise<true | undefined> {
  const { initialConnection } = ClientEventsService;
  await initialConnection.getEvents(id);
  if (!initialConnection.hasBeenEstablished(id)) return undefined;
  await panelServices.systemChanged(id); // its page offers to connect it
  return true;
}

export type PanelState = Pick<LoadedPanel, 'serial_number' | 'comm_type'>;

/** To be called after a save. `before` is what was stored, if the panel had connected. */
export function tellUnsent(name: string | null, panel: LoadedPanel, before?: PanelState): void {
  const id = panel.id!;
  const about = `panel ${id}`;
  const was = open.points.has(about) ? open.panels.get(id) : before;
  if (!was) return;
  open.panels.set(id, was);
  const told = { type: 'warning', title: name ?? undefined } as const;
  if (was.serial_number && !saysSame(was.serial_number, panel.serial_number)) {
    const text =
      'The new panel does not have the programming of the old one yet. Full Programming sends it, with the Send button.';
    tellPoint(about, { ...told, text }, () => panelServices.hasBeenEstablished(id));
    const connection = { name: about, pause: () => MINUTE, read: () => askConnected(id) };
    void followToEnd(connection, (isOver) => isOver && closePoint(about));
  } else if (!saysSame(was.comm_type, panel.comm_type)) {
    const text = 'The panel itself may still report as before. Full Programming changes its communication.';
    tellPoint(about, { ...told, text });
  } else closePoint(about);
}
