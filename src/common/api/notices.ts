import { type OnProgress, plainNotice } from './job-service';

/** Tells how a plain call ended, before its promise settles. */
export async function notifying<Answer>(call: Promise<Answer>, onProgress?: OnProgress): Promise<Answer> {
  try {
    const answer = await call;
    onProgress?.(plainNotice('success'));
    return answer;
  } catch (failure) {
    onProgress?.(plainNotice('error'));
    throw failure;
  }
}

const PAGE_SIZE = 100;

/** The whole list, page after page. A smaller page than usual is what was wanted: then it is the only one. */
export async function gatherPages<Row>(
  read: (page: { page: number; page_size: number }) => Promise<Row[]>,
  firstPage = 1,
  page_size = PAGE_SIZE,
  onProgress?: OnProgress,
): Promise<Row[]> {
  const rows: Row[] = [];
  try {
    for (let page = firstPage; ; page++) {
      const found = await read({ page, page_size });
      rows.push(...found);
      const isLast = page_size < PAGE_SIZE || found.length !== page_size;
      onProgress?.(plainNotice(isLast ? 'success' : 'paging', { page }));
      if (isLast) return rows;
    }
  } catch (failure) {
    onProgress?.(plainNotice('error'));
    throw failure;
  }
}
