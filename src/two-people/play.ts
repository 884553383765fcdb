import { testCloud } from '../../cloud/core/testing';
import { wire } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';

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

export async function signIn(email = 'admin@example.com'): Promise<void> {
  await cloud.turn('reset');
  const { user } = await cloud.as(email);
  UserService.login(user.email, user.authentication_token);
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
}
