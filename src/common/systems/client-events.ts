import { ClientEventsAPI } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';

class Connections {
  /** The panel last asked about; null for one that is not saved yet. */
  panelId: Id | null = null;
  established: Record<Id, boolean> = {};

  signedOut(): void {
    this.panelId = null;
    this.established = {};
  }
}
const connections = service(Connections);

/** What the cloud has recorded of a panel's connecting. */
export const ClientEventsService = {
  initialConnection: {
    /** Makes it the panel that is asked about, and reads whether it has ever connected. */
    async getEvents(panelId: Id | null): Promise<void> {
      connections.panelId = panelId;
      if (panelId === null) return;
      // Kept aside: an answer that comes after signing out is nobody's.
      const { established } = connections;
      const answer = await ClientEventsAPI.getInitialConnectionSucceeded({ dataId: panelId });
      established[panelId] = answer.hasBeenEstablished;
    },
    hasBeenEstablished: (): boolean =>
      connections.panelId !== null && connections.established[connections.panelId] === true,
  },
  changeConnectionInfo: {
    async getChangeConnectionInfoEvents(panelId: Id | null): Promise<void> {
      if (panelId !== null) await ClientEventsAPI.getChangeConnectionInfoSucceeded({ dataId: panelId });
    },
  },
};
