import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { PanelEntry } from '@/common/api/systems';
import { saysSame } from '@/common/lib/record-edits';
import type { Panel } from '@/common/programming/panel';
import { isOffline, panelServices } from '@/common/programming/panel-services';
import type { ConceptValues } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { holderOfAccount, isAccountTaken } from './editor/field-rules';

/** The fields that a panel's programming and its record in the system have in common. */
const SHARED = { account_number: 'account number', remote_key: 'remote key' } as const;
type Shared = Partial<Pick<PanelEntry, keyof typeof SHARED>>;

/** As the panel has them. What it lacks, or the user may not see, is undefined. */
const heldBy = ({ pristine }: Panel) => sharedIn(pristine);
function sharedIn({ communication, communication_paths, remote_options }: ConceptValues): Shared {
  const account = Number((communication ?? communication_paths?.[0])?.acct_num);
  return { account_number: account || undefined, remote_key: remote_options?.crypt_key as string | undefined };
}

/** Saves nothing else of the system, whatever edits an open form contains. */
async function save(panelId: Id, fields: Shared): Promise<void> {
  const dealerId = UserService.dealer_id!;
  const { customer_id } = ControlSystemsService.systemOf(panelId)!;
  const system = new controlSystemModel({ control_system_id: panelId, customer_id });
  await system.getExistingControlSystem();
  Object.assign(system.panel!, fields);
  await system.save();
  await ControlSystemsService.noteChanged(panelId);
  if (!fields.account_number) return;
  const { account_prefix, account_number } = system.panel!;
  const isTaken = await isAccountTaken(dealerId, system.panel!);
  const taken = isTaken ? ', which another panel has, too' : '';
  const later = isOffline(panelId) ? ' The panel is offline, and gets it when it is back.' : '';
  const text = `The account number is now ${account_prefix}-${account_number}${taken}.${later}`;
  alerts.push({ type: isTaken ? 'warning' : 'info', title: system.name ?? undefined, text, stays: isTaken });
}

/** Saves in the system's record what the panel has now, but for fields that have not changed since `before`. */
async function follow(panel: Panel, before: Shared): Promise<void> {
  const panelId = panel.panel_id!;
  const entry = ControlSystemsService.systemOf(panelId)?.panel;
  const now = heldBy(panel);
  const isNews = (name: keyof Shared) =>
    now[name] !== undefined && !saysSame(now[name], before[name]) && !saysSame(now[name], entry?.[name]);
  const news = (Object.keys(SHARED) as (keyof Shared)[]).filter(isNews);
  if (!news.length || !entry || !panelServices.hasBeenEstablished(panelId)) return;
  const names = news.map((name) => SHARED[name]).join(' and ');
  const verb = isOffline(panelId) ? 'gets' : 'has';
  const text = `The panel ${verb} its new ${names}, but the system's record could not be changed. Change it there, too.`;
  const saving = save(panelId, Object.fromEntries(news.map((name) => [name, now[name]])));
  await saving.catch((failure) => showFailure(failure, text));
}

/**
 * Sends programming. If that changes the panel's account number or its remote key, also saves them in the system's
 * record: its alarms are found by the one, and the next connection needs the other. `isWhole` says that the programming
 * comes from a backup or from another panel, so it does not tell what the panel had before.
 */
export async function sendAndFollow(panel: Panel, send: () => Promise<unknown>, isWhole = false): Promise<void> {
  const isFirst = !panelServices.hasBeenEstablished(panel.panel_id!); // it gives the panel what is in its record
  const before = isWhole || isFirst ? { ...ControlSystemsService.systemOf(panel.panel_id!)?.panel } : heldBy(panel);
  try {
    await send();
  } finally {
    await follow(panel, before); // the panel may have taken these, even if it has refused something else
  }
}

/**
 * Saves programming for a panel that is offline. The record changes at once: the cloud gives the panel what was saved as
 * soon as it is back, when nobody may be here to change the record, and until then no alarm comes from it.
 */
export async function saveAndFollow(panel: Panel): Promise<void> {
  await askIfTaken(panel);
  await sendAndFollow(panel, () => panel.saveProgramming());
}

/**
 * To be called before these concepts are sent or saved. If that would give the panel the account number of another one,
 * asks, and throws "USER_CANCELLED" if the user thinks better of it.
 */
export async function askIfTaken(panel: Panel, concepts: readonly ConceptKey[] = panel.concepts ?? []): Promise<void> {
  const { account_number } = sharedIn(panel);
  const isSent = concepts.includes('communication') || concepts.includes('communication_paths');
  if (!isSent || !account_number || account_number === heldBy(panel).account_number) return;
  const entry = ControlSystemsService.systemOf(panel.panel_id!)?.panel;
  if (entry) await askIfHeld(UserService.dealer_id!, { ...entry, account_number });
}

/** Asks before a panel gets the account of another one. Throws "USER_CANCELLED" if the user thinks better of it. */
export async function askIfHeld(...[dealerId, panel]: Parameters<typeof holderOfAccount>): Promise<void> {
  const holder = await holderOfAccount(dealerId, panel);
  if (!holder) return;
  const words = `${holder} already has the account number ${panel.account_prefix}-${panel.account_number}. Nobody could tell whose alarm it is.`;
  if (!(await Popups.confirm('Use This Account Number?', words, 'Use It', { danger: true }))) throw 'USER_CANCELLED';
}
