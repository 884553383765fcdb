/*
 * Provides the support screen with guides, a mail with a picture, and the dialog for calling.
 * Opened with a system in the address, it looks up that system's panel and derives the guides from
 * its model. Otherwise both are undefined and the general help remains.
 */
import { INSTALL_GUIDE, PROGRAMMING_GUIDE } from '@/common/config/guides';
import { isZNLTouch } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { device } from '@/common/device/device';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { escapeMarkup } from '@/common/systems/notes/note-text';
import { named, refusal } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import CallSupport from './call-support.vue';

type PanelModel = Partial<Pick<LoadedPanel, 'hardware_model' | 'hardware_model_name'>>;
interface Guides {
  readonly install: string;
  readonly program: string;
}

/** The addresses of a panel's guides. Undefined if its model has none. */
export function guidesOf({ hardware_model, hardware_model_name }: PanelModel): Guides | undefined {
  // A ZNLtouch reports the hardware model ZNLP, like the plain ZNLP, so its name has to be looked
  // at first. Without a name, ZNLP leads to znlp.pdf.
  const model = (isZNLTouch(hardware_model_name) ? hardware_model_name : hardware_model) ?? '';
  // Only the installation table is checked, so a model added there needs an entry in
  // PROGRAMMING_GUIDE too. An unknown model arrives as an empty key.
  if (!Object.hasOwn(INSTALL_GUIDE, model)) return undefined;
  return {
    install: INSTALL_GUIDE.uri + INSTALL_GUIDE[model],
    program: PROGRAMMING_GUIDE.uri + PROGRAMMING_GUIDE[model],
  };
}

export async function takeAndSendPic(): Promise<void> {
  const { dealerInfo, email } = UserService;
  const picture = await named('no picture taken', device.takePicture('camera'));
  // Without a picture there is nothing to send, so this ends before the mail is prepared.
  if (!picture) throw refusal('no picture taken');
  // The body is sent as HTML, so the address is escaped. The dealer's data must be loaded by now,
  // as the subject uses its name.
  const sending = device.sendEmail({
    subject: `${dealerInfo!.name} - Troubleshooting pics`,
    body: `User email: ${escapeMarkup(email ?? '')}`,
    toRecipients: PROPS.fieldkitEmailRecipients,
    isHtml: true,
    attachments: [picture],
  });
  await named('email not sent', sending);
  Popups.toast('Email Sent', 'positive');
}

/** Help from the maker. If it is opened from a system, it includes the guides for its panel. */
export function useTechSupport() {
  const { control_system_id } = useParams();
  const panel = control_system_id ? ControlSystemsService.currentControlSystem.panel : undefined;
  const guides = panel && guidesOf(panel);

  return {
    panel,
    guides,
    // To be called only if guides is defined.
    openPDF: (kind: keyof Guides) => device.openBrowser(guides![kind]),
    goToAllGuides: () => device.openBrowser(PROPS.allGuidesUrl),
    openModal: () => openDialog(CallSupport),
    takeAndSendPic,
  };
}
