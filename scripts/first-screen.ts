import { join } from 'node:path';
import type { Rolldown } from 'vite';

/** Everything that a module needs to run goes into one file, the module itself left out. */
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

/** The first screen comes in a few files: in sixty small ones it is a tenth larger, and takes longer. */
export const firstScreen = (root: string): Rolldown.CodeSplittingOptions => ({
  groups: [
    needsOf(`${root}/main.ts`, 'start'),
    needsOf(`${root}/login/login.vue`, 'sign-in'),
    needsOf(join(root, '../common/ui/questions.ts'), 'questions'),
  ],
});
