import type { InstallCenterRecord } from '@/common/api/store';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { named } from '@/common/ui/failures';
import { dialogWithDraft } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import InstallCenterDialog from './install-center-dialog.vue';

/**
 * The locations from which the dealer's installers set out. They are saved at once, independent of the other settings.
 */
export function useInstallCenters(dealerId: string) {
  let isOpen = false; // a double click must open only one dialog
  /** At first it contains the locations that came with the settings. */
  const list = useReading(
    'locations',
    async () => (await CompanyStoreService.getAllInstallCenters(dealerId)).installation_centers,
    { first: [], failed: 'The locations could not be read again', isLater: true },
  );
  const openInstallCenterModal = dialogWithDraft(
    (center?: InstallCenterRecord) => `install center ${center?.id}`,
    async (open, center) => {
      if (isOpen) return;
      isOpen = true;
      await open(InstallCenterDialog, { dealerId, center, known: list.value });
      isOpen = false;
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
