import type { World } from './world';

/** A file that came with a mail. It is written when somebody opens it. */
export interface MailedFile {
  readonly name: string;
  write(): Promise<Blob>;
}

export async function openFile(file: MailedFile): Promise<Response> {
  const content = await file.write();
  const headers = new Headers({ 'Content-Disposition': `inline; filename*=UTF-8''${encodeURIComponent(file.name)}` });
  // A page runs nothing here. Other files would not be shown with this.
  if (content.type.startsWith('text/html')) headers.set('Content-Security-Policy', 'sandbox');
  return new Response(content, { headers });
}

/** Where a mail leads. */
export interface MailedLink {
  readonly name: string;
  readonly href: string;
}

export interface Mail {
  readonly at: string;
  readonly to: string;
  readonly subject: string;
  readonly text: string;
  readonly file?: MailedFile;
  readonly link?: MailedLink;
}
export const outbox = (): Mail[] => [];

/** Nothing leaves the house: mails are kept, and the console shows them. */
export function sendMail(world: World, mail: Omit<Mail, 'at'>): void {
  world.of(outbox).push({ at: new Date(world.clock.now()).toISOString(), ...mail });
}

/** What the front ends told of their use. */
export const usage = (): Record<string, string>[] => [];
