import { hyphenscoretospaces, titlecase } from '@/common/filters/text';
import { type Component, defineAsyncComponent } from 'vue';

// A sample is a page in `samples/<page>/<name>.vue`. It is there once its file is: in the menu, live, with its code.
const pages = import.meta.glob<{ default: Component }>('./samples/*/*.vue');
const sources = import.meta.glob<string>('./samples/*/*.vue', { query: '?raw', import: 'default' });

export interface Sample {
  id: string;
  title: string;
  view: Component;
  source: () => Promise<string>;
}

const samples = Object.entries(pages).map(([path, load]) => {
  const [page, file] = path.split('/').slice(-2);
  const id = file.replace('.vue', '');
  const title = titlecase(hyphenscoretospaces(id));
  return { page, id, title, view: defineAsyncComponent(load), source: sources[path] };
});

export const samplesOf = (page: string): Sample[] => samples.filter((sample) => sample.page === page);
