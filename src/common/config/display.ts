// No caller yet: the names here were agreed on for work to come.

export const APP_COLORS = {
  chartThreshold: '#ED595A',
  chartNormalColor: '#CCD5E3',
  primary: '#5d9cec',
  success: '#27c24c',
  info: '#23b7e5',
  warning: '#ff902b',
  danger: '#f05050',
  inverse: '#131e26',
  green: '#37bc9b',
  pink: '#f532e5',
  purple: '#7266ba',
  dark: '#3a3f51',
  yellow: '#fad732',
  'gray-darker': '#232735',
  'gray-dark': '#3a3f51',
  gray: '#dde6e9',
  'gray-light': '#e4eaec',
  'gray-lighter': '#edf1f2',
} as const;

/** Screen widths in pixels. */
export const APP_MEDIAQUERY = {
  desktopLG: 1200,
  desktop: 992,
  tabletmax: 800,
  tablet: 768,
  mobile: 480,
} as const;

/** Pixels in one rem. */
export const REM_UNIT_RATIO = { NUM: 10 } as const;

/** Tables with up to this number of rows have no search box and no pages. */
export const MIN_VIEW_SEARCH = { NUM: 10 } as const;
