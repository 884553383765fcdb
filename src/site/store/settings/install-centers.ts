import type { InstallCenterRecord } from '@/common/api/store';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import InstallCenterDialog from './install-center-dialog.vue';

/**
 * The locations from which the dealer's installers set out. They are saved at once, independent of the other settings.
 */
export function useInstallCenters(dealerId: string) {
  /** At first it contains the locations that came with the settings. */
  const list = useReading(
    'locations',
    async () => (await CompanyStoreService.getAllInstallCenters(dealerId)).installation_centers,
    { first: [], failed: 'The locations could not be read again', isLater: true },
  );
  whenBack(list.read);
  const openInstallCenterModal = dialogWithDraft(
    (center?: InstallCenterRecord) => (center ? `install center ${center.id}` : 'new install center'),
    async (open, center) => {
      await open(InstallCenterDialog, { dealerId, center, known: list.value });
      await list.read(); // also after "Cancel", as the answer to a save may have been lost
    },
    () => [undefined, ...(list.value ?? [])],
  );

  return {
    list,
    refreshCenterList: list.read,
    openInstallCenterModal,
    async deleteCenter({ id }: InstallCenterRecord): Promise<void> {
      try {
        await named('The location could not be deleted', CompanyStoreService.deleteInstallCenter(dealerId, id!));
      } finally {
        await list.read();
      }
    },
  };
}
