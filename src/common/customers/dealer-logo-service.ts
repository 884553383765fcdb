import { send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { newestPicture } from '@/common/lib/newest-picture';

/** "light_type" is the logo for light backgrounds, "dark_type" for dark ones. The two stores have their own. */
export type LogoType = 'light_type' | 'dark_type' | 'company_store' | 'pellora';

const SUFFIXES: Partial<Record<LogoType, string>> = { light_type: '_l', dark_type: '_d' };

/** The dealer's logos. The image service makes copies of each logo in fixed sizes. */
export const LogoService = {
  buildUrl: (apiMethod: string, dealer_id: Id, logo_type: LogoType) =>
    `${PROPS.imageApiUrl}/api/v1/DealerLogo/${apiMethod}?dealer_id=${dealer_id}&logo_type=${logo_type}`,

  async createLogos(dealer_id: Id, logo_type: LogoType, file: Blob): Promise<void> {
    const body = new FormData();
    body.append('file', file);
    await send({ method: 'POST', url: LogoService.buildUrl('CreateDealerLogos', dealer_id, logo_type), body });
  },

  /** The address of the logo. Rejects if there is none. */
  async getLogo(dealer_id: Id, logo_type: LogoType, width: number, height: number): Promise<string> {
    const name = `${dealer_id}_${width}x${height}${SUFFIXES[logo_type] ?? ''}.png`;
    const url = newestPicture(`${PROPS.imageApiUrl}/Uploads/dealer_logos/${dealer_id}/${logo_type}/${name}`);
    await send({ method: 'GET', url, as: 'blob' });
    return url;
  },
};
