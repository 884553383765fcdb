import { readFileSync } from 'node:fs';
import type { Plugin } from 'vite';

const styles = readFileSync(new URL('../src/common/shell/splash.css', import.meta.url), 'utf8');

/** Shows the wordmark of the front end until the first screen is loaded. The page's title says which wordmark. */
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

/** Moves the links to the style sheets to the end of the page, so that the wordmark doesn't wait for them. */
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
