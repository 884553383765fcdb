import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { normalizePath, type Plugin } from 'vite';

const PACKAGE = /^\0?(.*\/(?:node_modules\/(?:@[^/]+\/)?[^/]+|widgets\/dejavu))\//;
const TEXTS = /^(licen[cs]e|copying|notice)/i;

/**
 * The folders of all libraries in this build. The icon library is added here, because `inlineIcons` removes its module.
 */
const libraries = new Set([normalizePath(dirname(fileURLToPath(import.meta.resolve('@quasar/extras/mdi-v7'))))]);

/** Collects the libraries. Also used for workers, which are built separately. */
export const noteLibraries: Plugin = {
  name: 'note-libraries',
  generateBundle(_options, files) {
    const modules = Object.values(files).flatMap((file) => (file.type === 'chunk' ? file.moduleIds : []));
    for (const id of modules) {
      const [, folder] = PACKAGE.exec(id) ?? [];
      if (folder) libraries.add(folder);
    }
  },
};

/** All licence texts in a package, also those in subfolders named like "licenses". */
const textsIn = (folder: string): string[] =>
  readdirSync(folder, { withFileTypes: true })
    .filter(({ name }) => TEXTS.test(name))
    .flatMap((entry) => {
      const path = join(folder, entry.name);
      return entry.isDirectory() ? textsIn(path) : readFileSync(path, 'utf8').trim();
    });

function licenceOf(folder: string): string {
  const name = folder.replace(/.*\/(node_modules|widgets)\//, '');
  const texts = new Set(textsIn(folder));
  if (texts.size) return [name, ...texts].join('\n\n');
  const { license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  return `${name}\n\n${license}, see https://www.npmjs.com/package/${name}`;
}

/** Writes the licences of all libraries into the build. */
export const licences: Plugin = {
  name: 'licences',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler() {
      const all = new Set([...libraries].map(licenceOf).sort()); // a library can be there in two versions
      const source = [...all].join(`\n\n${'='.repeat(80)}\n\n`);
      this.emitFile({ type: 'asset', fileName: 'licences.txt', source });
    },
  },
};
