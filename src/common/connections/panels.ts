import type { Id } from '@/common/api/odata';
import type { PanelEntry } from '@/common/api/systems';

/** What connecting needs of the services around it. */
export interface Panels {
  /** The loaded system of that panel. */
  systemOf(panelId: Id): { name?: string | null; panels: PanelEntry[]; panel_index?: number } | undefined;
  bringOnline(panelId: Id): Promise<void>;
  /** A panel can be reached since just now. */
  noteConnected(): void;
  isSendingAll(): boolean;
  sendAppFeatures(panelId: Id): Promise<unknown>;
  isReplacing(): boolean;
  cancelReplacement(): void;
}

export let panels: Panels;
export const usePanels = (given: Panels) => {
  panels = given;
};

export function panelOf(panelId: Id): PanelEntry | undefined {
  const system = panels.systemOf(panelId);
  return system?.panels[system.panel_index ?? 0];
}
