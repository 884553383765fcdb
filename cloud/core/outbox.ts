import type { World } from './world';

export interface Mail {
  readonly at: string;
  readonly to: string;
  readonly subject: string;
  readonly text: string;
}
export const outbox = (): Mail[] => [];

/** Nothing leaves the house: mails are kept, and the console shows them. */
export function sendMail(world: World, mail: Omit<Mail, 'at'>): void {
  world.of(outbox).push({ at: new Date(world.clock.now()).toISOString(), ...mail });
}

export interface Payment {
  readonly at: string;
  readonly dealer_id: number;
  readonly cents: number;
  readonly what: string;
}
/** What was paid, in cents. */
export const ledger = (): Payment[] => [];

/** What the front ends told of their use. */
export const usage = (): Record<string, string>[] => [];
