/*
 * Checks how `getAllPages` joins pages, reports progress and handles failures, with
 * `transport.send` replaced by answers made here. Each test sets its own replacement. The links of
 * `gather` have no `$skip`, so its pages are read one by one, while the last test uses links with
 * `$skip` to get several calls at once.
 */
import { wait } from '@/common/lib/wait';
import { HttpFailure, transport } from '@/common/api/http';
import { expect, test } from 'vitest';
import { OdataPageService } from './odata-page-service';

/** Gathers a list that comes in these pages; a page may also be a failure. */
async function gather(...pages: (readonly number[] | number)[]) {
  // Each page but the last names a next one; a number becomes an empty answer with that status.
  const answers = pages.map((page, place) =>
    typeof page === 'number'
      ? new Response('', { status: page })
      : Response.json({
          value: page,
          ...(place < pages.length - 1 && { '@odata.nextLink': 'http://cloud.test/next' }),
        }),
  );
  const next = () => Promise.resolve(answers.shift()!);
  transport.send = next;
  const notices: number[][] = [];
  const first = (await next()).json();
  // A failure is turned into the result, so that tests can look at it together with the notices
  // and the answers left over.
  const end = await OdataPageService.getAllPages<number>(first, (rows) => notices.push(rows)).catch((why) => why);
  return { end, notices, left: answers.length };
}

test('a list is told of as it grows, past empty pages', async () => {
  expect(await gather([1, 2], [], [3, 4, 5])).toEqual({
    end: [1, 2, 3, 4, 5],
    notices: [
      [1, 2],
      [1, 2, 3, 4, 5],
    ],
    left: 0,
  });
  expect(await gather([])).toEqual({ end: [], notices: [], left: 0 });
});

test('a page that fails ends the list', async () => {
  // One answer is left because nothing is requested after the failure.
  const { end, notices, left } = await gather([1], 500, [2]);
  expect(end).toBeInstanceOf(HttpFailure);
  expect({ notices, left }).toEqual({ notices: [[1]], left: 1 });
});

test('the pages of a long list are asked for side by side, and come in order', async () => {
  const last = 20;
  let [underWay, most] = [0, 0];
  const page = (place: number) => ({
    value: place > last ? [] : [place],
    ...(place < last && { '@odata.nextLink': `http://cloud.test/list?$skip=${place + 1}&a=1` }),
  });
  transport.send = async ({ url }) => {
    const place = Number(/skip=(\d+)&a=1$/.exec(url)![1]);
    most = Math.max(most, ++underWay);
    // Makes answers overtake each other: page 1 waits 2, page 2 waits 4 and page 3 only 1.
    await wait((place * 7) % 5);
    underWay--;
    // Pages past the end are requested ahead and fail, which must not harm the list.
    return place > last ? new Response('', { status: 500 }) : Response.json(page(place));
  };
  const all = await OdataPageService.getAllPages<number>(Promise.resolve(page(0)));
  expect(all).toEqual(Array.from({ length: last + 1 }, (_, place) => place));
  expect(most).toBeGreaterThan(1);
  // A quarter of 20 pages is 5, so the lower bound of 8 calls applies.
  expect(most).toBeLessThanOrEqual(8);
});
