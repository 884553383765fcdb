import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { watch } from 'vue';

/** Tells users who have signed in, or come back, which panels may lack what they had prepared. */
async function tell(user?: number): Promise<void> {
  if (!user) return;
  const { unsentPanels } = await import('@/common/systems/unsent-panels');
  if (!unsentPanels().all().length) return;
  const { tellUnsent } = await import('@/common/systems/tell-unsent');
  await tellUnsent();
}

async function welcome(user?: number): Promise<void> {
  if (!user) return;
  const { tellCutOff } = await import('@/common/session/cut-off');
  await Promise.all([tellCutOff(), tell(user)]);
}

/** To be called once at the start. Another tab may also be closed while it programs a panel. */
export function lookForUnsent(): void {
  watch(
    () => UserService.user?.id,
    (user) => void welcome(user).catch(log.debug),
    { immediate: true },
  );
  addEventListener('storage', ({ key }) => {
    if (key?.startsWith('unsent panels')) tell(UserService.user?.id).catch(log.debug);
  });
}
