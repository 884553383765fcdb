import type { Id } from '@/common/api/odata';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { LogoService, type LogoType } from './dealer-logo-service';

/** Reads one of the dealer's logos, and replaces it by a new picture. */
export function useLogo(dealer_id: Id, type: LogoType, width: number, height: number) {
  /** Null if there is none. */
  const address = useReading('logo', () => LogoService.getLogo(dealer_id, type, width, height).catch(() => null));

  async function uploadLogo(file: File): Promise<void> {
    await named('The logo could not be uploaded', LogoService.createLogos(dealer_id, type, file));
    alerts.push({ type: 'success', text: 'Logo uploaded' });
    await address.read();
  }
  return { address, uploadLogo };
}
