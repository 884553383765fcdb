import { watch } from 'vue';
import { useProgrammingSession } from '../session/session';
import type { BatchImport } from './batch-import';

/**
 * Calls `ended` after an import, to read again what it has changed. This also works if the import has ended while
 * another screen of the session was open.
 */
export function useImportEnd(imports: BatchImport, ended: () => unknown): void {
  const { panel } = useProgrammingSession();
  watch(
    () => imports.isRunning(panel.panel_id!),
    (isRunning) => {
      if (isRunning) imports.changing.add(panel);
      else if (imports.changing.delete(panel)) ended();
    },
    { immediate: true },
  );
}
