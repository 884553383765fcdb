import { del, get, patch, post, resource, type Wrapped } from './resource';

/** A credential that opens doors: a card or a phone. */
export interface Credential {
  id: number;
  /** "badge" is a card. */
  credential_type: string;
  /** The number printed on the card. The number that a reader gets is never sent. */
  card_number: string;
  parent_entity: { type: string; id: number };
  /** The user codes with this credential, computed by the cloud for each read. */
  user_codes: { number: number; panel_id: number }[];
}

export const CredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/credentials/:locator',
  actions: {
    show_all: get<Wrapped<'credential', Credential>[]>(undefined, { list: true }),
    update: patch(),
    destroy: del(),
  },
});

export const ControlSystemsCredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/control_systems/:controlSystemId/credentials/:white_rabbit',
  actions: {
    create: post(),
    index: get<Wrapped<'credential', Credential>[]>({ white_rabbit: 'owned' }, { list: true }),
  },
});

/** No caller yet. */
export const PersonsCredentialsApi = resource({
  base: 'apiUrl',
  path: '/v2/persons/:personId/credentials',
  actions: {
    create: post(),
    index: get<Wrapped<'credential', Credential>[]>(undefined, { list: true }),
  },
});
