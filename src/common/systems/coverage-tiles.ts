import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';

export type Carrier = 'verizon' | 'att';

/**
 * The address of tiles that show where a carrier has service. It contains the session token, as maps and pictures can't
 * send headers.
 */
export const coverageTiles = (carrier: Carrier, tile = '{z}/{x}/{y}') =>
  `${PROPS.coverageMapApiUrl}/api/v1/tiles/${carrier}/${tile}/?auth_token=${encodeURIComponent(transport.auth_token!)}`;

export async function hasCoverage(carrier: Carrier): Promise<boolean> {
  const image = new Image();
  image.src = coverageTiles(carrier, '3/1/2');
  return image.decode().then(
    () => true,
    () => false,
  );
}
