/*
 * Serves each guide as a PDF of one page under the name of its file. GUIDES is built once, when
 * the module loads, from the two lists of the configuration; a request only looks up the name and
 * has onePage draw the text.
 */
import { INSTALL_GUIDE, PROGRAMMING_GUIDE } from '@/common/config/guides';
import { notFound } from '../core/errors';
import { routeGroup } from '../access/service';
import { onePage } from './pdf';

const service = routeGroup();

const KINDS = [
  [
    'Installation',
    INSTALL_GUIDE,
    ['Mount the housing, connect the power supply and the battery.', 'Then make the first connection from the phone.'],
  ],
  [
    'Programming',
    PROGRAMMING_GUIDE,
    ['Choose a menu at the keypad, or program the panel from the phone.', 'Every change is kept when the power fails.'],
  ],
] as const;

/**
 * All guides by the names of their files. Some are for several models, and some for both installation and programming.
 */
export const GUIDES: ReadonlyMap<string, { readonly title: string; readonly text: readonly string[] }> = new Map(
  KINDS.flatMap(([kind, files, text]) =>
    Object.values(files).flatMap((file) => {
      // uri is the address that the files lie under, not a file.
      if (file === files.uri) return [];
      // A file of several models comes up once for each, with the same title, and the Map keeps
      // one entry.
      const models = Object.keys(files).filter((model) => files[model] === file);
      // A file in both lists is also built twice; the later entry, from Programming, stays.
      const isForBoth = Object.values(INSTALL_GUIDE).includes(file) && Object.values(PROGRAMMING_GUIDE).includes(file);
      const title = `${isForBoth ? 'Installation and Programming' : kind} Guide`;
      return [[file, { title: `${title}: ${models.join(', ')}`, text }] as const];
    }),
  ),
);

service.get('/:file', (call) => {
  const guide = GUIDES.get(call.req.param('file'));
  if (!guide) throw notFound();
  return call.body(onePage(guide.title, guide.text), 200, { 'Content-Type': 'application/pdf' });
});

export default service;
