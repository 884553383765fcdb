import { testCloud } from '../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import type { Form } from '@/common/forms/form';
import { CURRENT } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { expect, vi } from 'vitest';
import { type App, createApp, effectScope, ref } from 'vue';

export const cloud = testCloud();
transport.send = cloud.fetch;

const ONLY_ASKS = /console|sign_in|refresh/;
/** Whether the call changes something in the cloud. */
export const isWrite = ({ method, url }: Request): boolean =>
  method !== 'GET' && !ONLY_ASKS.test(new URL(url).pathname);

/** One kind of save, tested by two people who have the same record open. */
export interface Save<Opened> {
  readonly what: string;
  /** Who is signed in. By default an admin of dealer 741. */
  readonly who?: string;
  /** Opens the record as its screen does. */
  readonly open: () => Promise<Opened>;
  /** The colleague changes one thing and saves first. */
  readonly theirs: (record: Opened) => unknown;
  /** Then the user changes another and saves. */
  readonly mine: (record: Opened) => unknown;
  readonly save: (record: Opened) => Promise<unknown>;
  /** The changed values in the record when it is opened again. */
  readonly seen: (record: Opened) => unknown;
  readonly expected: unknown;
}
/** Infers the type of the record from what `open` returns. */
export const row = <Opened>(save: Save<Opened>) => save as Save<unknown>;

/** A form without fields, for pages that change the record directly. All share it, so a save never closes it. */
export const form = {
  get isReadonly() {
    return false;
  },
  set isReadonly(_) {},
  pristine() {},
  set() {},
  control() {},
  within: () => [],
  wrong: () => [],
  edits: () => [],
} as unknown as Form;

/** Waits until a page has read its data. */
export const hasRead = (reading: { readonly value: unknown }) => vi.waitFor(() => expect(reading.value).toBeDefined());

/**
 * Runs the set-up function of a page as if its address was open. The page can't lead to other screens. `frame` provides
 * what the frame around the page would.
 */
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
