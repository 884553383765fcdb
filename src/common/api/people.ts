import type { JobGroup } from './jobs';
import { del, get, type UntypedRecord, patch, post, put, resource, type Wrapped } from './resource';

/** The nine permissions that an app user can have on a system. */
export interface Grants {
  reports_enabled: boolean;
  multi_panel_user_codes_enabled: boolean;
  multi_panel_schedules_enabled: boolean;
  view_stored_user_codes: boolean;
  arming_enabled: boolean;
  remote_panic_police_enabled: boolean;
  remote_panic_fire_enabled: boolean;
  remote_panic_emergency_enabled: boolean;
  multi_panel_profiles_enabled: boolean;
}

/** The permissions of one app user on one system. */
export interface Permission extends Grants {
  id: number;
  panel_id: number;
}

/** A login. A person may have several, each with its own rights. */
export interface UserRecord {
  id: number;
  email: string;
  accessible_type: 'Dealer' | 'Supervisor' | 'Customer';
  /** The dealer or customer that the login belongs to. */
  accessible_id: number;
  role: string | null;
  /** The custom role that the login holds. */
  user_auth_id: number | null;
  person_id: number;
  first_name: string;
  last_name: string;
  user_image_url: string | null;
  email_clips: boolean;
  /** The login was added to a person who already had one. */
  hidden: boolean;
  locked_at: string | null;
  last_sign_in_at: string | null;
  /** App users only. */
  user_permissions?: Permission[];
}

/** The caller's own login, with the token of the session. */
export interface User extends UserRecord {
  authentication_token: string;
}

/** With `_destroy`, the entry with that `id` is deleted. An entry without `id` is new. */
export type Attributes<Row> = (Partial<Row> & { _destroy?: boolean })[];

/** The body of a save. It only contains a password if that is to be changed; null asks for a random one. */
export interface UserBody {
  user: {
    role?: string | null;
    email?: string;
    email_clips?: boolean;
    password?: string | null;
    first_name?: string;
    last_name?: string;
    person_id?: number;
    hidden?: boolean;
    user_permissions_attributes?: Attributes<Permission>;
  };
}

/** Somebody who signs in: the owner of one or several logins. */
export interface Person {
  id: number;
  first_name: string;
  last_name: string;
  email_address: string;
}

export const UsersV2API = resource({
  base: 'apiUrl',
  path: '/v2/users/:user_id/:upload_image/:reset_access/',
  actions: {
    show: get<Wrapped<'user', UserRecord>>(),
    update: put<Wrapped<'user', UserRecord>, UserBody>({ user_id: '@user_id' }),
    uploadImage: post<Wrapped<'user', UserRecord>, FormData>({ user_id: '@user_id', upload_image: 'upload_image' }),
    resetAccess: post({ user_id: '@user_id', reset_access: 'reset_access' }),
    resetAccessEmail: post({ reset_access: 'reset_access', email: '@email' }),
    destroy: del(),
  },
});

export const PersonsAPI = resource({
  base: 'apiUrl',
  path: '/v2/persons/:id/:action',
  actions: {
    list: get<UntypedRecord[]>(undefined, { list: true }),
    update: patch<UntypedRecord, Wrapped<'person', Partial<Person>>>(),
    create: post(),
    merge: post({ action: 'merge' }),
    resetAccess: post<UntypedRecord, UntypedRecord, 'email'>({ id: '@id', action: 'reset_access' }),
  },
});

export const DealerUserAPI = resource({
  base: 'apiUrl',
  path: '/v2/dealers/:dealer_id/users/:new_user',
  actions: {
    getUsers: get<Wrapped<'user', UserRecord>[]>(undefined, { list: true }),
    new: get<Wrapped<'user', Partial<UserRecord>>>({ new_user: 'new' }),
    create: post<Wrapped<'user', UserRecord>, UserBody>({ dealer_id: '@dealer_id' }),
  },
});

export const CustomerUsersV2API = resource({
  base: 'apiUrl',
  path: '/v2/customers/:customer_id/:users/:new',
  actions: {
    new: get<Wrapped<'user', Partial<UserRecord>>>({ users: 'users', new: 'new' }),
    create: post<Wrapped<'user', UserRecord>, UserBody>({ customer_id: '@customer_id', users: 'users' }),
  },
});

/** Asks for a temporary login to the end-user app of one system. */
export interface TempAppUserBody {
  AuthToken: string | undefined;
  PanelId: number | null;
  HoursTillDestruction: number;
}

export interface TempAppUserStatus {
  /** The status of creating the login, like that of a job. */
  CreateJobStatus: string;
  /** Missing until the login was created. */
  DestroyJobData?: { TempAppUserId: number; DestructionTime: string };
}

export const TempAppUserAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/TempAppUser/:route/:groupId',
  actions: {
    create: post<JobGroup, TempAppUserBody>({ route: 'Create' }),
    getStatus: get<TempAppUserStatus>({ route: 'Status' }),
  },
});
