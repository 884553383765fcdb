/** The address, if a page may open it in a frame. Only web addresses are allowed, no scripts and no local files. */
export const trusted = (url: string | null | undefined): string | undefined =>
  url && /^https?:\/\//i.test(url) ? url : undefined;
