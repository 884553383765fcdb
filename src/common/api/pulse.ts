/*
 * Reads outage flags and client messages by key, giving up after 250 ms.
 */
import { get, resource } from './resource';

export const PulseApi = resource({
  base: 'pulseApiUrl',
  path: '/pulse/pulse.json',
  actions: {
    getServerStatus: get<Record<string, { outage?: boolean; client_message?: string }>>(undefined, { timeout: 250 }),
  },
});
