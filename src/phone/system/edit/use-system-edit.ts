import { DealerODataAPI } from '@/common/api/reporting';
import { isVideoOnly, isZNLPlus } from '@/common/config/panel-models';
import { useForm } from '@/common/forms/form';
import { extendScreen } from '@/common/lib/extend-screen';
import { log } from '@/common/lib/log';
import { firstPage } from '@/common/reports/dealer-lists';
import { UserService } from '@/common/session/user-service';
import { type ControlSystemEditor, useControlSystemEditor } from '@/common/systems/editor/editor';
import { Popups } from '@/common/ui/popups';
import { computedWithControl } from '@vueuse/core';
import { reactive } from 'vue';
import { scanSerial } from '../../shell/scan-serial';
import { usePhoneLayer } from '../phone-layer';
import { competitorPhoto } from './competitor-photo';
import { phoneSave } from './save';

/** The dealer's newest panel, but for those that got their account number from their SIM. */
const NEWEST = {
  $select: 'account_number',
  $filter: "account_number ne null and hardware_model ne 'MicroSkyvane'",
  $orderby: 'id desc',
  $top: 1,
};

/** Suggests the dealer's next free account number. Counts on from the newest panel, as each dealer has a range of its own. */
async function suggestAccount(editor: ControlSystemEditor): Promise<void> {
  const { value: newest } = await firstPage(DealerODataAPI.getPanels, UserService.dealer_id!, NEWEST);
  const { account_number } = await editor.dealerService.getNextAccountNumber(newest[0]?.account_number ?? 1);
  const isTyping = editor.sysForm.control('panels_account_number')?.element?.contains(document.activeElement);
  if (editor.panel.account_number || isTyping) return;
  for (const { panel } of [editor, editor.pristineControlSystem]) panel!.account_number = account_number;
}

/** Prepares the form of a new system. The customer's address is copied only once, so typed changes stay. */
function beginNew(editor: ControlSystemEditor): void {
  void editor.copyAddress(true);
  suggestAccount(editor).catch(log.debug);
  editor.useBilling.show = false;
  editor.controlSystem.primary_installer_id ??= UserService.user?.person_id ?? null;
}

export type SystemEdit = ReturnType<typeof useSystemEdit>;

/** The phone's form of a system: the shared editor, with what the phone does differently. */
export function useSystemEdit() {
  const form = useForm();
  const editor = useControlSystemEditor(form);
  const { controlSystem } = editor;
  if (controlSystem.isNew) beginNew(editor);

  const members = reactive({
    /** The name when the form opened, or when the system was created. It doesn't change while the user types. */
    title: computedWithControl(
      () => controlSystem.isNew,
      () => (controlSystem.isNew ? 'New System' : (controlSystem.name ?? '')),
    ),
    get isVideoOnly(): boolean {
      return isVideoOnly(editor.panel.hardware_model);
    },
    eligibleForCompetitorUpgradeProg: () =>
      editor.eligibleForCompetitorUpgradeProg() && !isZNLPlus(editor.panel.hardware_model),

    async scan(): Promise<void> {
      const serial = await scanSerial();
      if (serial) form.control('panels_serial_number')?.change(serial);
    },

    findSIM: (...sim: Parameters<ControlSystemEditor['findSIM']>) =>
      Popups.busy(editor.findSIM(...sim), 'Retrieving Status...'),
    getSimStatus: () => Popups.busy(editor.getSimStatus(), 'Retrieving Status...'),
    async deactivatePopup(): Promise<void> {
      const { deactivationQuestion: question } = editor;
      if (await Popups.confirm('Deactivation of Cellular Device', question, 'Yes', { danger: true }))
        await editor.deactivateSIMwithValidations(members.getSimStatus);
    },
  });

  const page = extendScreen(extendScreen(usePhoneLayer(editor), competitorPhoto(editor)), members);
  return extendScreen(page, phoneSave(editor, page));
}
