import { fileURLToPath } from 'node:url';
import { type Plugin, runnerImport } from 'vite';

const props = fileURLToPath(new URL('../src/common/config/props.ts', import.meta.url));

/** A page that doesn't know where its services are would start for ever: it is not built. */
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
