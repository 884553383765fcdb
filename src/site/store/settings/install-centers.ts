import type { InstallCenterRecord } from '@/common/api/store';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { named } from '@/common/ui/failures';
import { dialogWithDraft } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import InstallCenterDialog from './install-center-dialog.vue';

/** From where the dealer's installers go out. They are stored at once, apart from the other settings. */
export function useInstallCenters(dealerId: string) {
  let isOpen = false; // a double click opens one dialog
  /** The settings bring it at first. */
  const list = useReading(
    'locations',
    async () => (await CompanyStoreService.getAllInstallCenters(dealerId)).installation_centers,
    { first: [], failed: 'The locations could not be read again', isLater: true },
  );
  const openInstallCenterModal = dialogWithDraft(
    (center?: InstallCenterRecord) => `install center ${center?.id}`,
    async (draftKey, center) => {
      if (isOpen) return;
      isOpen = true;
      await openDialog(InstallCenterDialog, { draftKey, dealerId, center, known: list.value });
      isOpen = false;
      await list.read(); // also after "Cancel": a save may have lost its answer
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
