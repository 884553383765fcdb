import { PulseApi } from '@/common/api/pulse';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';

export interface ServerState {
  outage?: boolean;
  /** May hold "[Product_Name]". */
  client_message?: string;
}

const FALLBACK: Record<string, ServerState> = {
  '1.0': {
    outage: false,
    client_message:
      'Tradewell is currently unavailable. This does not affect your alarm communication. We are working on it and will be back very soon...',
  },
};

class Pulse {
  /** The status that was last read. */
  serverState?: ServerState;

  /**
   * Rejects if the status can't be read or arrives late. This does not count as an outage, and nobody has to wait for
   * it.
   */
  async getServerStatus(version = '1.0'): Promise<ServerState | undefined> {
    try {
      const statuses = await PulseApi.getServerStatus({ datecode: Date.now() });
      this.serverState = statuses[version];
      return this.serverState;
    } catch (failure) {
      log.debug('You got an Error in PULSE:', failure);
      this.serverState = FALLBACK['1.0'];
      throw FALLBACK;
    }
  }
}

export const PulseService = service(Pulse);
