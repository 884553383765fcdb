/*
 * Connects the states of the style guide with the folders of their samples. `pageOf` finds the
 * page by the full name of its state, then gets the samples of its folder.
 */
import { type Sample, samplesOf } from './samples';

/** The pages, each with the folder of its samples. */
export const PAGES = [
  { state: 'styleguide.home', title: 'Home', folder: 'home' },
  { state: 'styleguide.colors', title: 'Color Palette', folder: 'colors' },
  { state: 'styleguide.typography', title: 'Typography', folder: 'typography' },
  { state: 'styleguide.buttons', title: 'Buttons', folder: 'buttons' },
  { state: 'styleguide.layout', title: 'Layout', folder: 'layout' },
  { state: 'styleguide.forms', title: 'Forms', folder: 'forms' },
  { state: 'styleguide.notification', title: 'Notification', folder: 'notification' },
  { state: 'styleguide.icons', title: "Icons & SVG's", folder: 'icons' },
  { state: 'styleguide.components', title: 'Components', folder: 'components' },
  { state: 'styleguide.directives', title: 'Directives', folder: 'directives' },
  { state: 'styleguide.cssUtility', title: 'CSS Utilities', folder: 'css-utilities' },
] as const;

export function pageOf(state: string): { title: string; samples: Sample[] } {
  // Any string may be passed, also a state that is not listed, such as the parent `styleguide`. It
  // gives an empty title and no samples, not an error.
  const page = PAGES.find((one) => one.state === state);
  return { title: page?.title ?? '', samples: page ? samplesOf(page.folder) : [] };
}
