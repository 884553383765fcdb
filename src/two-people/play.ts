import { testCloud } from '../../cloud/core/testing';
import { wire } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import type { Form } from '@/common/forms/form';
import { CURRENT } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { expect, vi } from 'vitest';
import { type App, createApp, effectScope, ref } from 'vue';

export const cloud = testCloud();
wire.send = cloud.fetch;

/** One kind of save, played by two people who have the same record open. */
export interface Save<Opened> {
  readonly what: string;
  /** Who is signed in. Without it: an admin of dealer 741. */
  readonly who?: string;
  /** Opens the record as its screen does. */
  readonly open: () => Promise<Opened>;
  /** The colleague changes one thing and saves first. */
  readonly theirs: (record: Opened) => unknown;
  /** Then the user changes another and saves. */
  readonly mine: (record: Opened) => unknown;
  readonly save: (record: Opened) => Promise<unknown>;
  /** What of both changes is there when the record is opened again. */
  readonly seen: (record: Opened) => unknown;
  readonly expected: unknown;
}
/** Lets the compiler find out what `open` gives. */
export const row = <Opened>(save: Save<Opened>) => save as Save<unknown>;

/** A form without fields, for what a page edits in its record. */
export const form = {
  pristine() {},
  set() {},
  control() {},
  within: () => [],
  edits: () => [],
} as unknown as Form;

/** Waits until a page has what it shows. */
export const hasRead = (reading: { readonly value: unknown }) => vi.waitFor(() => expect(reading.value).toBeDefined());

/** Runs what stands behind a page, as if the address led there. Nothing leads away from it. `frame` provides what it stands in. */
export function atPlace<Page>(
  name: string,
  params: Record<string, string>,
  setUp: () => Page,
  frame: (app: App) => unknown = () => {},
): Page {
  const app = createApp({});
  frame(app);
  app.provide(CURRENT, ref({ name, params, extra: {} }));
  app.provide(ROUTER, { closeTo: async () => {} } as never);
  return app.runWithContext(() => effectScope().run(setUp)!);
}

export async function signIn(email = 'admin@example.com'): Promise<void> {
  await cloud.turn('reset');
  const { user } = await cloud.as(email);
  UserService.login(user.email, user.authentication_token);
  UserService.setUser(user);
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
}
