import { join, relative } from 'node:path';

/**
 * The rooms of the project, from the ground up. A room may use itself, those in its row and those above it in this list.
 * Folders that are not listed stand on top, and may use all. `docs/architecture.md` says what each room holds.
 */
const HOUSES = {
  'src/common': ['lib', 'config', 'filters', 'router', 'ui', 'forms', 'device', 'widgets', 'api'],
  cloud: ['core', 'world access jobs panels'],
};
const FRONT_ENDS = ['src/phone', 'src/site'];

const root = join(import.meta.dirname, '..');
const isIn = (folder) => (path) => path.startsWith(`${folder}/`);

/** How high the room of a file stands in its house. */
function floorOf(path, house) {
  const [room] = path.slice(house.length + 1).split('/');
  const floor = HOUSES[house].findIndex((row) => row.split(' ').includes(room));
  return floor < 0 ? Infinity : floor;
}

/** Why a file may not import another one; nothing if it may. Types are free, as nothing of them is left when it runs. */
function faultOf(file, used, isType) {
  const own = FRONT_ENDS.find((folder) => isIn(folder)(file));
  const other = FRONT_ENDS.find((folder) => isIn(folder)(used) && folder !== own);
  if (own && other) return 'What both front ends need lives in src/common.';
  if (isType) return undefined;
  if (isIn('src/common')(file) && other)
    return 'Shared code knows no front end: let the front end pass in what differs.';
  const house = Object.keys(HOUSES).find((folder) => isIn(folder)(file) && isIn(folder)(used));
  if (house && floorOf(used, house) > floorOf(file, house))
    return 'A room uses only the rooms above it in the list of scripts/rooms.js.';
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

export default { meta: { name: 'rooms' }, rules: { order } };
