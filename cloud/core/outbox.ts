import type { World } from './world';

/** A file that came with a mail. It is written when somebody opens it. */
export interface MailedFile {
  readonly name: string;
  write(): Promise<Blob>;
}

export async function openFile(file: MailedFile): Promise<Response> {
  const headers = { 'Content-Disposition': `inline; filename*=UTF-8''${encodeURIComponent(file.name)}` };
  return new Response(await file.write(), { headers });
}

export interface Mail {
  readonly at: string;
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly file?: MailedFile;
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
