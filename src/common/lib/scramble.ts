/**
 * Scrambles a parameter of a link, in the form that those who open the link expect. It hides nothing from anyone who
 * wants to know: no secret belongs in it.
 */
export function encrypt(s: string, pw: string): string {
  const codes = Array.from({ length: s.length }, (_, i) => s.charCodeAt(i) ^ pw.charCodeAt(i % pw.length));
  return codes.map((code) => String(code).padStart(3, '0')).join('');
}
