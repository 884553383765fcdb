import { join, relative } from 'node:path';

/**
 * The layers of the code, from the lowest to the highest: the folders below `src/common` and `cloud`. A layer may
 * import itself, the layers beside it in its row and those before it in the list. Folders that are not listed may
 * import all. `docs/architecture.md` says what each layer holds.
 */
const LAYERS = {
  'src/common': ['lib', 'config', 'filters', 'router', 'ui', 'forms', 'device', 'widgets', 'api'],
  cloud: ['core', 'world access jobs panels'],
};
const FRONT_ENDS = ['src/phone', 'src/site'];

const root = join(import.meta.dirname, '..');
const isIn = (folder) => (path) => path.startsWith(`${folder}/`);

/** The position of a file's layer in the list above. Folders that are not listed come last. */
function levelOf(path, parent) {
  const [folder] = path.slice(parent.length + 1).split('/');
  const level = LAYERS[parent].findIndex((row) => row.split(' ').includes(folder));
  return level < 0 ? Infinity : level;
}

/**
 * Why a file may not import another one, or undefined if it may. Types may be imported from higher layers, as they
 * don't exist at run time.
 */
function faultOf(file, used, isType) {
  const own = FRONT_ENDS.find((folder) => isIn(folder)(file));
  const other = FRONT_ENDS.find((folder) => isIn(folder)(used) && folder !== own);
  if (own && other) return 'The front ends may not import each other: move what both need to src/common.';
  if (isType) return undefined;
  if (isIn('src/common')(file) && other)
    return 'Shared code may not import a front end: let the front end pass in what differs.';
  const parent = Object.keys(LAYERS).find((folder) => isIn(folder)(file) && isIn(folder)(used));
  if (parent && levelOf(used, parent) > levelOf(file, parent))
    return 'This folder may not import a higher layer: see scripts/layers.js.';
  return undefined;
}

const order = {
  create(context) {
    const file = relative(root, context.filename);
    const isTest = /\.test\.ts$|\/testing\.ts$/.test(file);
    function check(node) {
      const path = node.source?.value;
      if (!path || !/^(@\/|\.)/.test(path)) return;
      const used = relative(
        root,
        path.startsWith('@/') ? join(root, 'src', path.slice(2)) : join(context.filename, '..', path),
      );
      const kinds = [node, ...(node.specifiers ?? [])].map((one) => one.importKind ?? one.exportKind);
      const isType = kinds[0] === 'type' || (kinds.length > 1 && kinds.slice(1).every((kind) => kind === 'type'));
      const message = faultOf(file, used, isType);
      if (message) context.report({ node, message });
    }
    return isTest ? {} : { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check };
  },
};

export default { meta: { name: 'layers' }, rules: { order } };
