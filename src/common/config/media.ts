/** The sizes in which the image service keeps a picture. */
export const IMAGE_SIZES = {
  x_large: { URLParameter: 'EXTRA_LARGE', suffix: '_1920w_1080h_max' },
  large: { URLParameter: 'LARGE', suffix: '_1024w_576h_max' },
  tablet: { URLParameter: 'TABLET', suffix: '_768w_432h_max' },
  mobile_lg: { URLParameter: 'MOBILE_LARGE', suffix: '_425w_239h_max' },
  mobile_med: { URLParameter: 'MOBILE_MEDIUM', suffix: '_375w_320h_max' },
  mobile_sm: { URLParameter: 'MOBILE_SMALL', suffix: '_320w_180h_max' },
  thumb: { URLParameter: 'THUMB', suffix: '_100w_100h_max' },
} as const;
export type ImageSize = keyof typeof IMAGE_SIZES;

/** The first values of a new motion-detection region. */
export const VIDEO_MOTION_DETECTION = {
  camera_day_sensitivity_level: 80,
  camera_night_sensitivity_level: 80,
  nvr_day_sensitivity_level: 4,
  nvr_night_sensitivity_level: 4,
  day_object_size: 4,
  night_object_size: 4,
  day_object_size_hikvision_2020: 0,
  night_object_size_hikvision_2020: 0,
} as const;

/** The cameras of the 2020 generation. */
export const VIDEO_DEVICE_MODELS = {
  R332D: 'R-7332D',
  R7302C: 'R-7302C',
  DS2CD2443G0IW: 'DS-2CD2443G0-IW',
  DS2CD2123G0I: 'DS-2CD2123G0-I',
  DS2CD2123G0IS: 'DS-2CD2123G0-IS',
  DS2CD2523G0IWS: 'DS-2CD2523G0-IWS',
} as const;

/** The maximum number of cameras at each level of the video service. */
export const VIDEO_CHANNEL_LIMITS = {
  no_video: 0,
  standard: 8,
  standard_plus_four: 12,
  standard_plus_eight: 16,
} as const;
