import { join } from 'node:path';
import type { Rolldown } from 'vite';

/** Puts everything that a module imports into one file, except the module itself. */
function needsOf(entry: string, name: string): Rolldown.CodeSplittingGroup {
  let needs: Set<string> | undefined;
  return {
    debugName: name,
    name(module, context) {
      if (!needs) {
        needs = new Set([entry]);
        for (const id of needs) for (const next of context.getModuleInfo(id)?.importedIds ?? []) needs.add(next);
      }
      return module !== entry && needs.has(module) ? name : null;
    },
  };
}

/** Bundles the first screen into a few files. As sixty small ones it would be a tenth larger and load more slowly. */
export const firstScreen = (root: string): Rolldown.CodeSplittingOptions => ({
  groups: [
    needsOf(`${root}/main.ts`, 'start'),
    needsOf(`${root}/login/login.vue`, 'sign-in'),
    needsOf(join(root, '../common/ui/questions.ts'), 'questions'),
  ],
});
