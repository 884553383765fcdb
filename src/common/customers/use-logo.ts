import { lastRun } from '@/common/lib/last-run';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { reactive, ref } from 'vue';
import { LogoService, type LogoType } from './dealer-logo-service';

/** One of the dealer's logos: to see, and to replace at once. */
export function useLogo(look: () => { type: LogoType; viewWidth: number; viewHeight: number }) {
  const isLoading = ref(true);
  const address = ref<string>();
  const begin = lastRun();

  async function read(): Promise<void> {
    const isLate = begin();
    const { type, viewWidth, viewHeight } = look();
    const found = await LogoService.getLogo(UserService.dealer_id!, type, viewWidth, viewHeight).catch(() => undefined);
    if (isLate()) return;
    address.value = found;
    isLoading.value = false;
  }
  void read();

  /** False where the user has heard that it did not work. */
  async function uploadLogo(file: File): Promise<boolean> {
    try {
      await LogoService.createLogos(UserService.dealer_id!, look().type, file);
    } catch (failure) {
      alerts.push({ type: 'error', json: failure });
      return false;
    }
    alerts.push({ type: 'success', text: 'Logo uploaded' });
    await read();
    return true;
  }

  return reactive({ isLoading, address, uploadLogo });
}
