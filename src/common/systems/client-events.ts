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

/** Reads whether a panel has ever connected. */
async function readEvents(panelId: Id): Promise<void> {
  // Kept aside: an answer that comes after signing out is nobody's.
  const { established } = connections;
  const answer = await ClientEventsAPI.getInitialConnectionSucceeded({ dataId: panelId });
  established[panelId] = answer.hasBeenEstablished;
}

/** What the cloud has recorded of a panel's connecting. */
export const ClientEventsService = {
  initialConnection: {
    /** Makes it the panel that is asked about, and reads whether it has ever connected. */
    async getEvents(panelId: Id | null): Promise<void> {
      connections.panelId = panelId;
      if (panelId !== null) await readEvents(panelId);
    },
    readEvents,
    /** Of the panel last asked about, or of another one. */
    hasBeenEstablished: (panelId = connections.panelId): boolean =>
      panelId !== null && connections.established[panelId] === true,
    /** A job has just connected it. */
    noteEstablished(panelId: Id): void {
      connections.established[panelId] = true;
    },
  },
  changeConnectionInfo: {
    async getChangeConnectionInfoEvents(panelId: Id | null): Promise<void> {
      if (panelId !== null) await ClientEventsAPI.getChangeConnectionInfoSucceeded({ dataId: panelId });
    },
  },
};
