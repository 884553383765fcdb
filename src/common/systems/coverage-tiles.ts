import { wire } from '@/common/api/http';
import { PROPS } from '@/common/config/props';

export type Carrier = 'verizon' | 'att';

/** Where a carrier has service. A map and a picture ask for tiles by address alone, so the token stands in it. */
export const coverageTiles = (carrier: Carrier, tile = '{z}/{x}/{y}') =>
  `${PROPS.coverageMapApiUrl}/api/v1/tiles/${carrier}/${tile}/?auth_token=${encodeURIComponent(wire.auth_token!)}`;

export async function hasCoverage(carrier: Carrier): Promise<boolean> {
  const image = new Image();
  image.src = coverageTiles(carrier, '3/1/2');
  return image.decode().then(
    () => true,
    () => false,
  );
}
