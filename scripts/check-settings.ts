import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Plugin, runnerImport } from 'vite';

const props = fileURLToPath(new URL('../src/common/config/props.ts', import.meta.url));

/** Refuses to build a page without the addresses of its services: it would never get past its start. */
export const checkSettings: Plugin = {
  name: 'check-settings',
  apply: 'build',
  async configResolved({ env, define, resolve: { alias } }) {
    if (env.VITE_apiUrl && !env.VITE_SETTINGS)
      throw new Error('The build has VITE_apiUrl, but no VITE_SETTINGS, and would ignore it. See docs/settings.md.');
    const { module } = await runnerImport<{ PROPS: object }>(props, {
      resolve: { alias },
      define: { ...define, 'import.meta.env': env },
    });
    const missing = Object.entries(module.PROPS).filter(([, value]) => value === undefined);
    if (!missing.length) return;
    const names = missing.map(([name]) => `VITE_${name}`).join(', ');
    throw new Error(`The build needs ${names}. See docs/settings.md.`);
  },
};

/**
 * Writes a list of the settings beside a finished build. `npm start` and `npm test` must show the demo, so they replace
 * a build that has settings, which may use a real cloud (see setup.js).
 */
export const noteSettings = (frontEnd: string, folder: string): Plugin => ({
  name: 'note-settings',
  apply: 'build',
  configResolved({ env }) {
    const note = join(folder, `${frontEnd}-settings.txt`);
    const { VITE_SETTINGS: services = 'local', ...others } = env;
    const given = Object.keys(others).filter((name) => name.startsWith('VITE_'));
    if (services !== 'local') given.push('VITE_SETTINGS');
    rmSync(note, { force: true });
    if (!given.length) return;
    mkdirSync(dirname(note), { recursive: true });
    writeFileSync(note, `${given.join('\n')}\n`);
  },
});
