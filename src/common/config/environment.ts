const SETS = ['local', 'production', 'verification', 'development'] as const;
type SettingsSet = (typeof SETS)[number];

function chosen(): SettingsSet {
  const name: string = import.meta.env.VITE_SETTINGS || 'local';
  const set = SETS.find((known) => known === name);
  if (!set) throw new Error(`VITE_SETTINGS is "${name}". It can be ${SETS.join(', ')}.`);
  return set;
}

/** The environment whose services this build uses. "local" is the stand-in cloud. */
export const settingsSet = chosen();

/** A setting of the build: `x` is set by the environment variable `VITE_x`. */
export const setting = (name: string, otherwise: string): string => import.meta.env[`VITE_${name}`] ?? otherwise;

/** A setting that has a default only for the stand-in cloud. For a real cloud it is empty unless it is set. */
export const secretSetting = (name: string, demo: string): string => setting(name, settingsSet === 'local' ? demo : '');

/** Like `secretSetting`, for a list separated by commas. */
export const listSetting = (name: string, demo: string): readonly string[] =>
  secretSetting(name, demo)
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean);
