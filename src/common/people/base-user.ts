import { createOnce } from '@/common/api/create-once';
import { type HttpFailure, unlessGone } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import { notifying } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { type Grants, type Permission, type UserBody, type UserRecord, UsersV2API } from '@/common/api/people';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy, same } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { ImagesService, type SizedImageURLs } from '@/common/api/images';

/** What an app user may do on one system. */
export interface PermissionEntry extends Grants {
  id?: number;
  panel_id: number;
  /** The user may use the system. Undefined as long as nobody could say otherwise. This and the name stay on the screen. */
  panel_access?: boolean;
  system_name?: string;
  hardware_model?: string | null;
  software_version?: string | number | null;
}

interface Fields extends Omit<UserRecord, 'user_permissions'> {
  /** Only while a new one is being set. Null asks the cloud for a random one. */
  password: string | null;
  passwordConfirm: string | null;
  SizedImageURLs: SizedImageURLs | null;
  user_permissions: PermissionEntry[];
  /** As the cloud last gave them. */
  original_user_permissions: PermissionEntry[];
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

type Changes = UserBody['user']['user_permissions_attributes'];

function toSend(entry: PermissionEntry): Partial<Permission> {
  const { panel_access: _, system_name: __, ...sent } = entry;
  return copy(sent);
}

/**
 * On what the cloud holds by now: an answer that was lost may have done it, and nothing is given twice or taken again. A
 * system that a colleague has taken away meanwhile is not given back.
 */
const onto = (there: readonly Permission[], changes: NonNullable<Changes>): Changes =>
  changes.flatMap((change) => {
    if (change._destroy) return there.some(({ id }) => id === change.id) ? change : [];
    return { ...change, id: change.id ?? there.find(({ panel_id }) => panel_id === change.panel_id)?.id };
  });

/** A login of somebody: what its screens and lists do with it. */
export class baseUser extends liveRecord<Fields>() {
  constructor(record: Partial<Fields> = {}) {
    super();
    Object.assign(this, copy({ ...record }));
  }

  async get(userId: Id, onProgress?: OnProgress): Promise<{ user: UserRecord }> {
    const answer = await notifying(UsersV2API.show({ user_id: userId }), onProgress);
    const SizedImageURLs = ImagesService.GetAllSizeURLs(answer.user.user_image_url);
    this.accept({ ...answer.user, SizedImageURLs });
    return answer;
  }

  /** Where an answer was lost, the login is looked for in the list of its owner's. */
  protected createOnce(
    owner: readonly unknown[],
    create: () => Promise<{ user: UserRecord }>,
    list: () => Promise<{ user: UserRecord }[]>,
  ): Promise<{ user: UserRecord }> {
    const { password: _, passwordConfirm: __, ...sent } = this.fields(); // they are held nowhere else
    return createOnce(this, sent as Partial<Fields>, {
      like: ['user', ...owner, this.person_id, this.email],
      create,
      find: async ({ person_id, email }) => {
        if (person_id !== this.person_id) return undefined;
        const isMade = (user: UserRecord) =>
          person_id ? user.person_id === person_id : user.email.toLowerCase() === email?.toLowerCase();
        return (await list()).find(({ user }) => isMade(user))?.user;
      },
      update: async ({ id }, before) => {
        const { user } = await UsersV2API.show({ user_id: id });
        const { accessible_type, accessible_id, person_id, user_permissions } = user;
        Object.assign(this, { id, accessible_type, accessible_id, person_id });
        this.original_user_permissions = copy(user_permissions);
        noteRead(this, before);
        return this.update();
      },
    });
  }

  /** What is typed while it is being saved stays, and is not saved yet. */
  async update(onProgress?: OnProgress): Promise<{ user: UserRecord }> {
    // What was refused before may be right by now.
    delete this.errors;
    const sent = this.fields();
    const answer = await this.reporting(notifying(this.sendEdits(), onProgress));
    const typed = Object.entries(this.fields()).filter(([name, value]) => !same(value, sent[name]));
    this.accept(answer.user);
    Object.assign(this, Object.fromEntries(typed));
    return answer;
  }

  private async sendEdits(): Promise<{ user: UserRecord }> {
    const at = { user_id: this.id };
    const { user_permissions_attributes: changes } = this.toJsonForUpdate().user;
    const putOn = editsOf<Partial<Fields>>(this);
    const { user: now } = await UsersV2API.show(at);
    const { user } = this.toJson(putOn(now));
    const user_permissions_attributes = changes && onto(now.user_permissions ?? [], changes);
    return UsersV2API.update({ user: { ...user, user_permissions_attributes } }, at);
  }

  private fields(): Record<string, unknown> {
    return Object.fromEntries(Object.entries(this).map(([name, value]) => [name, copy(value)]));
  }

  async uploadImage(file: Blob): Promise<{ user: UserRecord }> {
    const form = new FormData();
    form.append('user[user_image_upload]', file);
    const answer = await this.reporting(UsersV2API.uploadImage(form, { user_id: this.id }));
    this.refreshImage().catch(log.debug);
    return answer;
  }
  /** Of the record only the picture: the rest may be half edited. */
  private async refreshImage(): Promise<void> {
    const { user_image_url } = (await UsersV2API.show({ user_id: this.id })).user;
    this.extendMe({ user_image_url, SizedImageURLs: ImagesService.GetAllSizeURLs(user_image_url) });
  }

  /** Unlocks the login, and has the cloud send a mail for a new password. */
  resetAccess(onProgress?: OnProgress) {
    return notifying(UsersV2API.resetAccess({ user_id: this.id }), onProgress);
  }

  delete(onProgress?: OnProgress) {
    return notifying(unlessGone(UsersV2API.destroy({ user_id: this.id })), onProgress);
  }

  toJson(record: Partial<Fields> = this): UserBody {
    const { role, email, email_clips, password, first_name, last_name, person_id, hidden } = record;
    return { user: { role, email, email_clips, password, first_name, last_name, person_id, hidden: Boolean(hidden) } };
  }

  toJsonForCreate(): UserBody {
    const granted = (this.user_permissions ?? []).filter(({ panel_access }) => panel_access);
    return this.withPermissions(granted.map(toSend));
  }

  toJsonForUpdate(): UserBody {
    return this.accessible_type === 'Customer' ? this.withPermissions(this.changedPermissions()) : this.toJson();
  }

  private withPermissions(user_permissions_attributes: Changes): UserBody {
    const { user } = this.toJson();
    return { user: user_permissions_attributes?.length ? { ...user, user_permissions_attributes } : user };
  }

  private changedPermissions(): Changes {
    const { user_permissions: now = [], original_user_permissions: before = [] } = this;
    const find = (list: readonly PermissionEntry[], { panel_id }: PermissionEntry) =>
      list.find((one) => one.panel_id === panel_id);
    const granted = now.flatMap((entry) => {
      const old = find(before, entry);
      const isSame = old && GRANTS.every((name) => entry[name] === old[name]);
      return entry.panel_access !== false && !isSame ? { ...entry, id: old?.id ?? entry.id } : [];
    });
    const revoked = before.filter((entry) => (find(now, entry) ?? { panel_access: false }).panel_access === false);
    return [...granted.map(toSend), ...revoked.map(({ id }) => ({ id, _destroy: true }))];
  }

  /** The record as the cloud holds it now. A password that went there is not kept. */
  protected accept(record: Partial<Fields>): void {
    this.extendMe(record);
    delete this.password;
    delete this.passwordConfirm;
    this.init();
    noteRead(this);
  }

  /** What comes now is the cloud's: changes are counted from here. */
  init(): void {
    this.original_user_permissions = copy(this.user_permissions);
  }

  /** The picture keeps its address when it changes; the time makes a browser ask again. */
  extendMe(record: Partial<Fields>): void {
    const { user_image_url } = record;
    const now = Math.round(Date.now() / 1000);
    Object.assign(this, copy(record), user_image_url && { user_image_url: `${user_image_url}?${now}` });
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
