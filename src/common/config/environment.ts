const SETS = ['local', 'production', 'verification', 'development'] as const;
type SettingsSet = (typeof SETS)[number];

function chosen(): SettingsSet {
  const name: string = import.meta.env.VITE_SETTINGS || 'local';
  const set = SETS.find((known) => known === name);
  if (!set) throw new Error(`VITE_SETTINGS is "${name}". It can be ${SETS.join(', ')}.`);
  return set;
}

/** Whose services this build talks to. "local" is the stand-in cloud. */
export const settingsSet = chosen();

/** Setting `x` of a deployment is the variable `VITE_x` of its build. */
export const setting = (name: string, otherwise: string): string => import.meta.env[`VITE_${name}`] ?? otherwise;

/** One that has a value for the stand-in cloud, and none for a real one unless its deployment gives it. */
export const secretSetting = (name: string, demo: string): string => setting(name, settingsSet === 'local' ? demo : '');

/** The same for a list, written with commas. */
export const listSetting = (name: string, demo: string): readonly string[] =>
  secretSetting(name, demo)
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean);
