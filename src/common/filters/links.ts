/** An address that a page may open in a frame: one of the web, never one that runs as script or shows the device's files. */
export const trusted = (url: string | null | undefined): string | undefined =>
  url && /^https?:\/\//i.test(url) ? url : undefined;
