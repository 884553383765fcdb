import type { World } from './world';

/** A file attached to a mail. Its content is only made when somebody opens it. */
export interface MailedFile {
  readonly name: string;
  write(): Promise<Blob>;
}

export async function openFile(file: MailedFile): Promise<Response> {
  const content = await file.write();
  const headers = new Headers({ 'Content-Disposition': `inline; filename*=UTF-8''${encodeURIComponent(file.name)}` });
  // Prevents scripts in a web page. Browsers would not show other files with this header.
  if (content.type.startsWith('text/html')) headers.set('Content-Security-Policy', 'sandbox');
  return new Response(content, { headers });
}

/** A link in a mail. */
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

/** Sends no real mail. The console shows the mails. */
export function sendMail(world: World, mail: Omit<Mail, 'at'>): void {
  world.of(outbox).push({ at: new Date(world.clock.now()).toISOString(), ...mail });
}

/** The usage data that the front ends have sent. */
export const usage = (): Record<string, string>[] => [];
