import { isMissing } from '@/common/lib/model';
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

/**
 * Whether panels have ever connected, as recorded by the cloud. A panel that was not saved yet has no id and no
 * connection.
 */
export const ClientEventsService = {
  initialConnection: {
    /** Reads whether the panel has ever connected. */
    async getEvents(panelId?: Id | null): Promise<void> {
      if (isMissing(panelId)) return;
      // Uses the old record, so that an answer after signing out is dropped.
      const { established } = connections;
      const answer = await ClientEventsAPI.getInitialConnectionSucceeded({ dataId: panelId });
      established[panelId] = answer.hasBeenEstablished;
    },
    /** The last known state. */
    hasBeenEstablished: (panelId?: Id | null): boolean => connections.established[panelId ?? ''] === true,
    /** To be called when a job has connected the panel. */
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
