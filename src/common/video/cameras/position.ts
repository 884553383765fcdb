import type { StreamingDetails } from '@/common/api/video';

/** The range in which a camera turns, and whether it hangs from the ceiling. */
export type Mount = Partial<Pick<StreamingDetails, 'pan_range' | 'tilt_range' | 'ceiling_mount'>>;

/** The range in degrees for the user, where up and right are positive. */
interface Bounds {
  readonly minPan: number;
  readonly maxPan: number;
  readonly minTilt: number;
  readonly maxTilt: number;
}

const isPanFromZero = ({ pan_range }: Mount) => (pan_range?.length ? Number(pan_range[0]) === 0 : false);
/** Whether the camera counts degrees downwards, from 90 to 0. */
const isTiltFromZero = ({ tilt_range }: Mount) => (tilt_range?.length ? Number(tilt_range[1]) === 0 : false);

export function boundsOf(mount: Mount): Bounds {
  const [minPan = -1, maxPan = 1] = mount.pan_range ?? [];
  const [first = -1, second = 1] = mount.tilt_range ?? [];
  if (!isTiltFromZero(mount)) return { minPan, maxPan, minTilt: first, maxTilt: second };
  return mount.ceiling_mount
    ? { minPan, maxPan, minTilt: second, maxTilt: first }
    : { minPan, maxPan, minTilt: -first, maxTilt: second };
}

/**
 * Converts between the user's degrees and those of the camera, which counts from right to left if it hangs from the
 * ceiling. Works in both directions.
 */
const pan = (mount: Mount, degrees: number): number =>
  isPanFromZero(mount) && mount.ceiling_mount ? Number(mount.pan_range![1]) - degrees : degrees;
const countsDown = (mount: Mount) => isTiltFromZero(mount) && !mount.ceiling_mount;

/** Convert degrees for the camera. */
export const sentPan = pan;
export const sentTilt = (mount: Mount, degrees: number): number => (countsDown(mount) ? 0 - degrees : degrees);

/** Converts a position like "100,30" into the user's degrees. Undefined for any other text. */
export function shownPosition(mount: Mount, position: string | undefined): { pan: number; tilt: number } | undefined {
  const parts = position?.split(',').map((part) => parseInt(part, 10)) ?? [];
  if (parts.length !== 2) return undefined;
  const [storedPan, tilt] = parts;
  const { minTilt, maxTilt } = boundsOf(mount);
  if (countsDown(mount)) return { pan: pan(mount, storedPan), tilt: 0 - tilt };
  const isTurned = mount.ceiling_mount && !isTiltFromZero(mount);
  return { pan: pan(mount, storedPan), tilt: isTurned ? minTilt + maxTilt - tilt : tilt };
}
