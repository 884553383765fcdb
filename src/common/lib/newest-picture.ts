/** A replaced picture keeps its address. The time added to it makes the browser load the newest version. */
export const newestPicture = (url: string, at = Date.now()): string =>
  `${url}${url.includes('?') ? '&' : '?'}refresh=${at}`;
