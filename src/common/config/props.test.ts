/*
 * Loads the settings afresh under different build variables and checks which addresses and keys
 * come out.
 */
import { afterEach, expect, test, vi } from 'vitest';

const SERVICE = /Url$|^thirdPartyVideo$|^orbiPayHostedForms$/;

/** The settings of a build with these variables. */
async function build(variables: Record<string, string>) {
  for (const [name, value] of Object.entries(variables)) vi.stubEnv(name, value);
  // The settings are computed once, on import. Without the reset, a later test would get the
  // values of an earlier one.
  vi.resetModules();
  return (await import('./props')).PROPS;
}
afterEach(() => vi.unstubAllEnvs());

test('without a choice every service is the stand-in cloud, at a path of its own', async () => {
  // `VITE_apiUrl` must have no effect in a local build. `tradewellUrl` is checked apart, as its
  // path is not under `/cloud/`.
  const { tradewellUrl, ...others } = await build({ VITE_apiUrl: 'https://real.example' });
  const services = Object.entries(others).filter(([name]) => SERVICE.test(name));
  // Keeps the loop from passing with nothing to check.
  expect(services.length).toBeGreaterThan(10);
  for (const [name, address] of services)
    expect(`${String(address)}/`).toMatch(new RegExp(`^http://cloud\\.test/cloud/${name}/`));
  expect(tradewellUrl).toMatch(/^http:\/\/cloud\.test\/.*site$/);
});

test('a build for a real cloud takes its addresses and keys from its environment, and none from the demo', async () => {
  const props = await build({
    VITE_SETTINGS: 'verification',
    VITE_dealerApiUrl: 'https://dealers.example',
    VITE_simsLogin: 'ours',
  });
  expect(props).toMatchObject({ dealerApiUrl: 'https://dealers.example', simsLogin: 'ours', simsPassword: '' });
  // Searches the whole object, so a new setting with a leaking default is caught too.
  expect(JSON.stringify(props)).not.toMatch(/demo|cloud\.test/);
});

test('a misspelt set is refused, not taken for the stand-in cloud', async () => {
  // The error is thrown during the import, so `build` itself rejects.
  await expect(build({ VITE_SETTINGS: 'prod' })).rejects.toThrow('VITE_SETTINGS is "prod"');
});
