import * as icons from '@quasar/extras/mdi-v7';
import type { Plugin } from 'vite';

const paths: Record<string, string> = { ...icons };
const FROM_ICONS = /import\s*\{([^}]+)\}\s*from\s*['"]@quasar\/extras\/mdi-v7['"];?/g;

/**
 * Writes each icon into the file that uses it. The icon library is a single module, which can't be split: without this,
 * the first screen would load the icons of all screens.
 */
export const inlineIcons: Plugin = {
  name: 'inline-icons',
  apply: 'build',
  enforce: 'post',
  transform(code, id) {
    if (id.includes('?raw') || !code.includes('@quasar/extras/mdi-v7')) return undefined;
    const text = code.replace(FROM_ICONS, (_, names: string) =>
      names
        .split(',')
        .map((name) => name.trim().split(/\s+as\s+/))
        .filter(([name]) => name)
        .map(([name, local = name]) => `const ${local} = ${JSON.stringify(paths[name])};`)
        .join(' '),
    );
    return { code: text, map: null };
  },
};
