import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const styles = readFileSync(new URL('../src/common/shell/splash.css', import.meta.url), 'utf8');

/** What is seen until the first screen is there: the wordmark of the front end, which the page's title names. */
const splash: Plugin = {
  name: 'splash',
  transformIndexHtml: {
    order: 'pre',
    handler(html, { filename }) {
      const [, title] = /<title>(.+)<\/title>/.exec(html)!;
      const mark = readFileSync(filename.replace('index.html', `${title.toLowerCase()}.svg`), 'utf8');
      const page = html.replace(
        '<div id="app"></div>',
        `<div id="app"><div class="splash" role="status">${mark}<p>Starting ${title}...</p></div></div>`,
      );
      return { html: page, tags: [{ tag: 'style', children: styles, injectTo: 'head' }] };
    },
  },
};

/** It must not wait for the styles: their link moves from the head behind it. */
const stylesLast: Plugin = {
  name: 'styles-last',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const links = /\s*<link rel="stylesheet"[^>]*>/g;
      return html.replace(links, '').replace('</body>', `${(html.match(links) ?? []).join('')}\n  </body>`);
    },
  },
};

export const splashFirst = [splash, stylesLast];
