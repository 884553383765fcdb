import type { IntegrationPreference } from '@/common/api/vendors';
import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { IntegrationService } from '@/common/integrations/integration-service';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { changedParts, type MappedItem, soldItems, withParts } from './items';

const SEDONA = 'sedona';

/** What Sedona offers to choose from. */
async function readCodes(id: number) {
  const [customers, terms, branches, systems, parts] = await Promise.all([
    IntegrationService.getSedonaCustomerTypes(id),
    IntegrationService.getSedonaTermCodes(id),
    IntegrationService.getSedonaBranches(id),
    IntegrationService.getSedonaSystemTypes(id),
    IntegrationService.getSedonaParts(id),
  ]);
  return {
    TypeCode: customers.map(({ TypeCode }) => TypeCode),
    TermCode: terms.map(({ TermCode }) => TermCode),
    BranchCode: branches.map(({ BranchCode }) => BranchCode),
    SystemCode: systems.map(({ SystemCode }) => SystemCode),
    parts: parts.map(({ PartCode }) => PartCode),
  };
}
type SedonaCodes = Awaited<ReturnType<typeof readCodes>>;

type Status = 'loading' | 'ready' | 'failed';

/** How the dealer in context is linked to Sedona. */
export function useIntegrationSettings(form: Form) {
  const states = useStates();
  const screen = getCurrentScope();
  const dealer_id = UserService.dealer_id!;
  const dealer = UserService.dealerInfo!;
  const isEditing = useCurrentState().value.name === 'app.dealer.integration_settings_edit';
  form.isReadonly = !isEditing;
  keepUnsaved(form);

  const isEnabled = () => dealer.sedonaIntegrationEnabled === true;
  const sedonaEnabled = ref(isEnabled());
  const status = ref<Status>('loading');
  /** None before Sedona is first switched on. */
  const preference = ref<IntegrationPreference>();
  const codes = shallowRef<SedonaCodes>();
  /** Nothing as long as Sedona can't be asked. */
  const itemsStatus = ref<Status>();
  const items = ref<MappedItem[]>([]);
  const hasFailed = ref(false);

  async function loadItems(): Promise<void> {
    const id = preference.value!.IntegrationId;
    itemsStatus.value = 'loading';
    const fromSedona = readCodes(id).then((read) => {
      codes.value = read;
    });
    const fromStore = Promise.all([
      CompanyStoreService.getSalesAppItems(dealer_id),
      CompanyStoreService.getSalesappCustomItems(dealer_id),
    ]);
    const mapped = IntegrationService.getIntegrationParts(id);
    try {
      const [[sold, own], parts] = await Promise.all([
        told('An error occurred when retrieving Pellora parts.', fromStore, screen),
        told('An error occurred when retrieving integration part mappings.', mapped, screen),
        told('An error occurred while retrieving Sedona data.', fromSedona, screen),
      ]);
      items.value = withParts(soldItems(sold.items, own.custom_items), parts);
      itemsStatus.value = 'ready';
    } catch {
      itemsStatus.value = 'failed'; // told
    }
  }

  async function load(): Promise<void> {
    status.value = 'loading';
    const reading = IntegrationService.getDealerIntegrationPreferences(dealer_id, SEDONA);
    try {
      const found = await told('An error occurred when retrieving integration parts.', reading, screen);
      if (found) noteRead(found);
      preference.value = found;
      status.value = 'ready';
      if (found?.SedonaApiUrl && found.SedonaApiAuthToken) await loadItems();
    } catch {
      status.value = 'failed'; // told
    }
  }
  const isShown = UserService.isAdmin() || isEnabled();
  if (isShown) void load();

  async function writePreference(edited: IntegrationPreference): Promise<void> {
    const putOn = editsOf(edited);
    const now = await IntegrationService.getDealerIntegrationPreferences(dealer_id, SEDONA);
    await IntegrationService.updateIntegrationPreferences(edited.IntegrationId, putOn(now ?? edited));
  }

  async function write(): Promise<void> {
    const { value: edited } = preference;
    const isSwitched = sedonaEnabled.value !== isEnabled();
    const all = await Promise.allSettled([
      edited && writePreference(edited),
      edited &&
        IntegrationService.updateIntegrationParts(
          edited.IntegrationId,
          changedParts(items.value, edited.IntegrationId),
        ),
      isSwitched && IntegrationService.createOrUpdateDealerIntegration(dealer_id, SEDONA, sedonaEnabled.value),
    ]);
    // Menus follow it, and so does the next try.
    if (isSwitched) await dealer.getDealerIntegrations(dealer_id);
    const failed = all.find((one) => one.status === 'rejected');
    if (failed) throw failed.reason;
  }

  const toView = () => states.closeTo('app.dealer.integration_settings_view', { dealer_id });

  return reactive({
    isShown,
    isEditing,
    status,
    load,
    sedonaEnabled,
    preference,
    codes,
    itemsStatus,
    items,
    loadItems,
    /** From then on the tabs tell where something is wrong. */
    hasFailed,

    async testSedonaSettings(): Promise<void> {
      const { SedonaApiUrl, SedonaApiAuthToken } = preference.value!;
      try {
        await IntegrationService.getSedonaVersion(SedonaApiUrl, SedonaApiAuthToken);
      } catch (json) {
        const text = 'Error Connecting to Sedona. Please Check Your URL and Credentials.';
        alerts.push({ type: 'error', text, json });
        return;
      }
      alerts.push({ type: 'success', text: 'Sedona Connection Successful!' });
    },

    /** It need not be complete: the codes can only be chosen once Sedona answers. */
    async sendIntegrationChanges(): Promise<void> {
      const change = stateChange;
      const saving = () => worked('Error Saving Integration Settings', write());
      hasFailed.value = !(await whileClosed(form, saving));
      if (hasFailed.value) return;
      alerts.push({ type: 'success', text: 'Integration Settings Saved.' });
      form.pristine();
      if (stateChange === change) await toView();
    },
    cancel(): void {
      form.pristine();
      void toView();
    },
  });
}
export type IntegrationSettings = ReturnType<typeof useIntegrationSettings>;
