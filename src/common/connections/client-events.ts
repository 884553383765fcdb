import { ClientEventsAPI } from '@/common/api/connections';
import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';

class Connections {
  established: Record<Id, boolean> = {};

  signedOut(): void {
    this.established = {};
  }
}
const connections = service(Connections);

/** What the cloud has recorded of a panel's connecting. One that is not saved yet has no id, and no connection. */
export const ClientEventsService = {
  initialConnection: {
    /** Reads whether it has ever connected. */
    async getEvents(panelId?: Id | null): Promise<void> {
      if (panelId === null || panelId === undefined) return;
      // Kept aside: an answer that comes after signing out is nobody's.
      const { established } = connections;
      const answer = await ClientEventsAPI.getInitialConnectionSucceeded({ dataId: panelId });
      established[panelId] = answer.hasBeenEstablished;
    },
    /** As it was last read. */
    hasBeenEstablished: (panelId?: Id | null): boolean => connections.established[panelId ?? ''] === true,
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
