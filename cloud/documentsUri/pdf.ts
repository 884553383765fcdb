/** Escapes what would end a text in a PDF, and replaces letters that its font doesn't have. */
const written = (text: string) => text.replace(/[\\()]/g, '\\$&').replace(/[^\x20-\x7e]/g, '?');

/** A document of one page: a title, and lines below it. */
export function onePage(title: string, lines: readonly string[]): string {
  const text = [
    `BT /F1 24 Tf 56 720 Td (${written(title)}) Tj ET`,
    ...lines.map((line, place) => `BT /F1 12 Tf 56 ${680 - place * 20} Td (${written(line)}) Tj ET`),
  ].join('\n');
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Resources << /Font << /F1 4 0 R >> >> /Contents 5 0 R >>',
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
    `<< /Length ${text.length} >>\nstream\n${text}\nendstream`,
    `<< /Title (${written(title)}) >>`,
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, place) => {
    const begin = file.length;
    file += `${place + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(begin).padStart(10, '0')} 00000 n \n`;
  });
  const count = objects.length + 1;
  return `${file}xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${count} /Root 1 0 R /Info 6 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
}
