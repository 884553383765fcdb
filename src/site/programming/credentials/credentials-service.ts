import { ControlSystemsCredentialsApi, type Credential, CredentialsApi } from '@/common/api/credentials';
import type { Id } from '@/common/api/odata';

const unwrap = (answer: readonly { readonly credential: Credential }[]) => answer.map(({ credential }) => credential);

/** The lists that are being read. The cloud answers more slowly if several are requested at once. */
const running = new Map<string, Promise<Credential[]>>();

/** The cards, phones and the like with which a system's users open doors. */
export const CredentialsService = {
  /** Leaves out ids that don't exist. */
  async get(credentialIds: readonly Id[]): Promise<Credential[]> {
    const locator = [...new Set(credentialIds.map(Number))].filter((id) => id > 0).join(',');
    return locator ? unwrap(await CredentialsApi.show_all({ locator })) : [];
  },

  destroy: (credentialId: Id) => CredentialsApi.destroy({ locator: credentialId }),

  /** All credentials of the system. If the same list is already being read, both callers get the same answer. */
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
