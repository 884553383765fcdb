import { ControlSystemsCredentialsApi, type Credential, CredentialsApi } from '@/common/api/credentials';
import type { Id } from '@/common/api/odata';

const unwrap = (answer: readonly { readonly credential: Credential }[]) => answer.map(({ credential }) => credential);

/** Lists under way: the cloud answers each slower that is asked for meanwhile. */
const running = new Map<string, Promise<Credential[]>>();

/** What the users of a system open doors with. */
export const CredentialsService = {
  /** Those of the ids that exist. */
  async get(credentialIds: readonly Id[]): Promise<Credential[]> {
    const locator = [...new Set(credentialIds.map(Number))].filter((id) => id > 0).join(',');
    return locator ? unwrap(await CredentialsApi.show_all({ locator })) : [];
  },

  destroy: (credentialId: Id) => CredentialsApi.destroy({ locator: credentialId }),

  /** All that the system owns. Who asks for the same while it is on its way gets the same answer. */
  getForControlSystem(controlSystemId: Id, status?: 'all' | 'assigned' | 'unassigned'): Promise<Credential[]> {
    const key = `${controlSystemId} ${status}`;
    const begun =
      running.get(key) ??
      ControlSystemsCredentialsApi.index({ controlSystemId, ...(status && { status }) })
        .then(unwrap)
        .finally(() => running.delete(key));
    running.set(key, begun);
    return begun;
  },
};
