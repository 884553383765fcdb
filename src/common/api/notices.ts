import { type OnProgress, plainNotice } from './job-service';

/** Reports the end of a call without a job to `onProgress`, before its promise settles. */
export async function withProgress<Answer>(call: Promise<Answer>, onProgress?: OnProgress): Promise<Answer> {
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

/** Reads a whole list, page after page. If the caller asks for a smaller page size than usual, reads only one page. */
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
