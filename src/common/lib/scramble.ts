/**
 * Scrambles a parameter of a link, in the form that the receiver expects. Anybody can reverse it, so never use it for
 * secrets.
 */
export function encrypt(s: string, pw: string): string {
  const codes = Array.from({ length: s.length }, (_, i) => s.charCodeAt(i) ^ pw.charCodeAt(i % pw.length));
  return codes.map((code) => String(code).padStart(3, '0')).join('');
}
