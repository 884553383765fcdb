/**
 * Types two exports of 'hls.js/light' with those of 'hls.js'.
 */
declare module 'hls.js/light' {
  export { default, FetchLoader } from 'hls.js';
}
