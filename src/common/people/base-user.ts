import { createOnce } from '@/common/api/create-once';
import type { HttpFailure } from '@/common/api/http';
import { ImagesService, type SizedImageURLs } from '@/common/api/images';
import type { OnProgress } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { type Grants, type Permission, type UserBody, type UserRecord, UsersV2API } from '@/common/api/people';
import { asSaved } from '@/common/api/resource';
import { saveEdits } from '@/common/api/save-edits';
import { liveRecord, updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/record-edits';

/** The cloud has two names for the e-mail address: `email` for a login, `email_address` for a person. */
export const isAddress = (field: string): boolean => field === 'email' || field === 'email_address';

/** What an app user may do on one system. */
export interface PermissionEntry extends Grants {
  id?: number;
  panel_id: number;
  /** Whether the user may use the system. Undefined if that is not known yet. Like the name, it is never sent. */
  panel_access?: boolean;
  system_name?: string;
  hardware_model?: string | null;
  software_version?: string | number | null;
}

interface Fields extends Omit<UserRecord, 'user_permissions'> {
  /** Only set while the password is being changed. Null asks the cloud for a random one. */
  password: string | null;
  passwordConfirm: string | null;
  SizedImageURLs: SizedImageURLs | null;
  user_permissions: PermissionEntry[];
  /** What the cloud refused, by field. */
  errors: Record<string, string[]>;
}

export const GRANTS = [
  'reports_enabled',
  'multi_panel_user_codes_enabled',
  'multi_panel_schedules_enabled',
  'view_stored_user_codes',
  'arming_enabled',
  'remote_panic_police_enabled',
  'remote_panic_fire_enabled',
  'remote_panic_emergency_enabled',
  'multi_panel_profiles_enabled',
] as const satisfies readonly (keyof Grants)[];

const pick = (grants: Grants, names: readonly (keyof Grants)[]) =>
  Object.fromEntries(names.map((name) => [name, grants[name]])) as unknown as Grants;

type Changes = NonNullable<UserBody['user']['user_permissions_attributes']>;

function toSend(entry: PermissionEntry): Partial<Permission> {
  const { panel_access: _, system_name: __, ...sent } = entry;
  return copy(sent);
}

function bodyOf(record: Partial<Fields>, changes: Changes = []): UserBody {
  const { role, email, email_clips, password, first_name, last_name, person_id, hidden } = record;
  const user = { role, email, email_clips, password, first_name, last_name, person_id, hidden: Boolean(hidden) };
  return { user: changes.length ? { ...user, user_permissions_attributes: changes } : user };
}

/**
 * A user's permissions on a system. The id is that of the panel, because the id of the entry changes if the user loses
 * access and gets it again.
 */
export type Access = Grants & { readonly id: number };

/**
 * Converts a login into the form in which it is merged with a colleague's changes. Systems without access have no
 * entry. The entries are in a fixed order, because a screen sorts them by name, which is no change.
 */
function toMerge(record: Partial<Fields>) {
  const allowed = (record.user_permissions ?? []).filter(({ panel_access }) => panel_access !== false);
  const access = allowed.map((entry): Access => ({ id: entry.panel_id, ...pick(entry, GRANTS) }));
  return { ...bodyOf(record).user, access: access.toSorted((a, b) => a.id - b.id) };
}
export type MergedUser = ReturnType<typeof toMerge>;

/** The base class for logins of a dealer's people and of app users. */
export class baseUser extends liveRecord<Fields>() {
  constructor(record: Partial<Fields> = {}) {
    super();
    Object.assign(this, copy({ ...record }));
  }

  async get(userId: Id, onProgress?: OnProgress): Promise<{ user: UserRecord }> {
    const answer = await withProgress(UsersV2API.show({ user_id: userId }), onProgress);
    const SizedImageURLs = ImagesService.GetAllSizeURLs(answer.user.user_image_url);
    this.accept({ ...answer.user, SizedImageURLs });
    return answer;
  }

  /** If the answer to a creation was lost, looks for the login in the list of its owner's logins. */
  protected createOnce(
    owner: readonly unknown[],
    create: () => Promise<{ user: UserRecord }>,
    list: () => Promise<{ user: UserRecord }[]>,
  ): Promise<{ user: UserRecord }> {
    const { password: _, passwordConfirm: __, ...sent } = copy(this); // passwords are never kept
    return createOnce<Partial<Fields>, UserRecord, { user: UserRecord }>(this, sent, {
      like: ['user', ...owner, this.person_id, this.email],
      create,
      find: async ({ person_id, email }) => {
        if (person_id !== this.person_id) return undefined;
        const isMade = (user: UserRecord) =>
          person_id ? user.person_id === person_id : user.email.toLowerCase() === email?.toLowerCase();
        return (await list()).find(({ user }) => isMade(user))?.user;
      },
      update: ({ id, accessible_type, accessible_id, person_id }, before) => {
        Object.assign(this, { id, accessible_type, accessible_id, person_id });
        noteRead(this, before);
        return this.update();
      },
    });
  }

  /** Saves the login. Text typed during the save stays, as unsaved edits. */
  async update(onProgress?: OnProgress): Promise<{ user: UserRecord }> {
    // Drops the messages of the last try.
    delete this.errors;
    const sent = copy(this);
    const answer = await this.reporting(withProgress(this.sendEdits(), onProgress));
    this.accept(answer.user, sent);
    return answer;
  }

  private async sendEdits(): Promise<{ user: UserRecord }> {
    const at = { user_id: this.id };
    const read = () => UsersV2API.show(at);
    const edited = toMerge(this);
    const before = lastRead(this);
    if (before) noteRead(edited, toMerge(before));
    let answer!: { user: UserRecord };
    await saveEdits(`user ${this.id}`, edited, {
      async read() {
        answer = await read();
        return toMerge(answer.user);
      },
      finish: (next, now) => this.settle(next, now),
      write: async (next, now) => {
        const changes = this.changedAccess(next.access, now.access, answer.user.user_permissions);
        answer = await asSaved(UsersV2API.update(bodyOf(next, changes), at), read);
      },
      nameOf: ({ id }: Access) => `the access to ${this.entryOf(id)?.system_name ?? 'a system'}`,
    });
    return answer;
  }

  /** Corrects what two people have made of the login together. */
  protected settle(next: MergedUser, _now: MergedUser): MergedUser {
    return next;
  }

  private entryOf(panelId: number): PermissionEntry | undefined {
    return this.user_permissions?.find(({ panel_id }) => panel_id === panelId);
  }

  /** For systems to which the user already had access, sends only the permissions that were changed here. */
  private changedAccess(next: readonly Access[], now: readonly Access[], stored: readonly Permission[] = []): Changes {
    const idOf = (panelId: number) => stored.find(({ panel_id }) => panel_id === panelId)?.id;
    const given = next.flatMap((access) => {
      const old = now.find(({ id }) => id === access.id);
      if (!old) return { ...toSend(this.entryOf(access.id)!), id: undefined };
      const changed = GRANTS.filter((name) => access[name] !== old[name]);
      return changed.length ? { id: idOf(access.id), panel_id: access.id, ...pick(access, changed) } : [];
    });
    const taken = now.filter((old) => !next.some(({ id }) => id === old.id));
    return [...given, ...taken.map(({ id }) => ({ id: idOf(id), _destroy: true }))];
  }

  async uploadImage(file: Blob): Promise<{ user: UserRecord }> {
    const form = new FormData();
    form.append('user[user_image_upload]', file);
    const at = { user_id: this.id };
    const answer = await this.reporting(asSaved(UsersV2API.uploadImage(form, at), () => UsersV2API.show(at)));
    this.refreshImage().catch(log.debug);
    return answer;
  }
  /** Updates only the picture, as the other fields may have unsaved edits. */
  private async refreshImage(): Promise<void> {
    const { user_image_url } = (await UsersV2API.show({ user_id: this.id })).user;
    this.extendMe({ user_image_url, SizedImageURLs: ImagesService.GetAllSizeURLs(user_image_url) });
  }

  /** Unlocks the login, and makes the cloud send a mail for setting a new password. */
  resetAccess(onProgress?: OnProgress) {
    return withProgress(UsersV2API.resetAccess({ user_id: this.id }), onProgress);
  }

  delete(onProgress?: OnProgress) {
    return withProgress(UsersV2API.destroy({ user_id: this.id }), onProgress);
  }

  toJsonForCreate(): UserBody {
    const granted = (this.user_permissions ?? []).filter(({ panel_access }) => panel_access);
    return bodyOf(this, granted.map(toSend));
  }

  /** Updates the record with the cloud's answer, and drops the password that was sent. */
  protected accept(record: Partial<Fields>, sent?: Partial<Fields>): void {
    this.extendMe(record, sent);
    delete this.password;
    delete this.passwordConfirm;
    noteRead(this, record);
  }

  /** A changed picture keeps its address. The time added to it makes the browser load it again. */
  extendMe(record: Partial<Fields>, sent?: Partial<Fields>): void {
    const { user_image_url } = record;
    const now = Math.round(Date.now() / 1000);
    const shown = { ...copy(record), ...(user_image_url && { user_image_url: `${user_image_url}?${now}` }) };
    updateFrom<Partial<Fields>>(this, shown, sent);
  }

  handleError(failure: unknown): void {
    const { errors } = ((failure as Partial<HttpFailure>).data ?? {}) as Partial<Fields>;
    this.errors = { ...this.errors, ...errors };
  }

  protected async reporting<Answer>(call: Promise<Answer>): Promise<Answer> {
    try {
      return await call;
    } catch (failure) {
      this.handleError(failure);
      throw failure;
    }
  }
}
