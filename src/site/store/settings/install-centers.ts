import type { InstallCenterRecord } from '@/common/api/store';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { openDialog } from '@/common/ui/popups';
import { worked } from '@/common/ui/worked';
import { reactive } from 'vue';
import InstallCenterDialog from './install-center-dialog.vue';

/** From where the dealer's installers go out. They are stored at once, apart from the other settings. */
export function useInstallCenters(dealerId: string) {
  let isOpen = false; // a double click opens one dialog

  const centers = reactive({
    list: [] as InstallCenterRecord[],

    async refreshCenterList(): Promise<void> {
      const reading = CompanyStoreService.getAllInstallCenters(dealerId);
      await worked(
        'The locations could not be read again',
        reading.then(({ installation_centers: list }) => {
          centers.list = list;
        }),
      );
    },
    async openInstallCenterModal(center?: InstallCenterRecord): Promise<void> {
      if (isOpen) return;
      isOpen = true;
      const refresh = centers.refreshCenterList;
      const isSaved = await openDialog(InstallCenterDialog, { dealerId, center, known: centers.list, refresh });
      isOpen = false;
      if (!isSaved) await refresh(); // a save may have lost its answer
    },
    async deleteCenter({ id }: InstallCenterRecord): Promise<boolean> {
      const deleting = CompanyStoreService.deleteInstallCenter(dealerId, id!);
      const isGone = await worked('The location could not be deleted', deleting);
      await centers.refreshCenterList();
      return isGone;
    },
  });
  return centers;
}
