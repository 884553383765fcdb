import { type Component, defineAsyncComponent } from 'vue';

// A sample is a component in `samples/<page>/<name>.vue`, shown live and with its code.
const views = import.meta.glob<{ default: Component }>('./samples/*/*.vue');
const sources = import.meta.glob<string>('./samples/*/*.vue', { query: '?raw', import: 'default' });

interface Sample {
  view: Component;
  source: () => Promise<string>;
}

const samples = new Map<string, Sample>(
  Object.entries(views).map(([path, load]) => [
    path.slice('./samples/'.length, -'.vue'.length),
    { view: defineAsyncComponent(load), source: sources[path] },
  ]),
);

/** The names of all samples, as "page/name". */
export const sampleNames = (): string[] => [...samples.keys()];

export function sampleOf(name: string): Sample {
  const sample = samples.get(name);
  if (!sample) throw new Error(`The style guide has no sample ${name}`);
  return sample;
}
