import type { StreamingDetails } from '@/common/api/video';

/** How far a camera turns, and whether it hangs from the ceiling. */
export type Mount = Partial<Pick<StreamingDetails, 'pan_range' | 'tilt_range' | 'ceiling_mount'>>;

/** Degrees as the user sees them: up and right are more. */
interface Bounds {
  readonly minPan: number;
  readonly maxPan: number;
  readonly minTilt: number;
  readonly maxTilt: number;
}

const isPanFromZero = ({ pan_range }: Mount) => (pan_range?.length ? Number(pan_range[0]) === 0 : false);
/** Such a camera counts how far down it looks: 90, 0. */
const isTiltFromZero = ({ tilt_range }: Mount) => (tilt_range?.length ? Number(tilt_range[1]) === 0 : false);

export function boundsOf(mount: Mount): Bounds {
  const [minPan = -1, maxPan = 1] = mount.pan_range ?? [];
  const [first = -1, second = 1] = mount.tilt_range ?? [];
  if (!isTiltFromZero(mount)) return { minPan, maxPan, minTilt: first, maxTilt: second };
  return mount.ceiling_mount
    ? { minPan, maxPan, minTilt: second, maxTilt: first }
    : { minPan, maxPan, minTilt: -first, maxTilt: second };
}

/** From right to left, as a hanging camera counts. It is its own reverse. */
const pan = (mount: Mount, degrees: number): number =>
  isPanFromZero(mount) && mount.ceiling_mount ? Number(mount.pan_range![1]) - degrees : degrees;
const countsDown = (mount: Mount) => isTiltFromZero(mount) && !mount.ceiling_mount;

/** What the camera is told. */
export const sentPan = pan;
export const sentTilt = (mount: Mount, degrees: number): number => (countsDown(mount) ? 0 - degrees : degrees);

/** "100,30" as the user sees it; nothing, if it is anything else. */
export function shownPosition(mount: Mount, position: string | undefined): { pan: number; tilt: number } | undefined {
  const parts = position?.split(',').map((part) => parseInt(part, 10)) ?? [];
  if (parts.length !== 2) return undefined;
  const [told, tilt] = parts;
  const { minTilt, maxTilt } = boundsOf(mount);
  if (countsDown(mount)) return { pan: pan(mount, told), tilt: 0 - tilt };
  const isTurned = mount.ceiling_mount && !isTiltFromZero(mount);
  return { pan: pan(mount, told), tilt: isTurned ? minTilt + maxTilt - tilt : tilt };
}
