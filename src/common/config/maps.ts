/** How the tiles of a map are tinted: CSS filters. */
const MAP_STYLES = {
  LIGHT: 'grayscale(0.7) brightness(1.05)',
  DARK: 'invert(1) hue-rotate(180deg) grayscale(0.6) brightness(0.9)',
} as const;
export type MapTheme = keyof typeof MAP_STYLES;

const cluster = (size: number) => ({ width: size, height: size, textColor: '#fff36f' });

export const MAP_SETTINGS = {
  INITIAL_ZOOM: 3,
  /** The closest zoom when a map fits its markers. */
  MAX_BOUNDING_ZOOM: 14,
  // The middle of the contiguous United States.
  DEFAULT_LATITUDE: 39.833333,
  DEFAULT_LONGITUDE: -98.583333,
  MAP_STYLES,
  CLUSTER: {
    /** From this zoom on, markers are not clustered. */
    MAX_ZOOM: 16,
    /** From the smallest cluster to the largest. */
    STYLES: [52, 56, 66, 78, 90].map(cluster),
  },
  /** How markers on one spot are spread. */
  SPIDERFIER: {
    LEG_COLOR: '#efff5b',
    MARKERS_WONT_MOVE: true,
    MARKERS_WONT_HIDE: true,
    BASIC_FORMAT_EVENTS: false,
    /** From this number on, markers form a spiral and not a circle. */
    CIRCLE_SPIRAL_SWITCHOVER: 12,
    CIRCLE_FOOT_SEPARATION: 36,
    SPIRAL_LENGTH_FACTOR: 7,
  },
} as const;
