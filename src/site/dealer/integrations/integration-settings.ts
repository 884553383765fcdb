/*
 * Reads, edits and saves the link between the current dealer and Sedona. The preference record
 * comes first: once it holds an address and a login, its id goes into `linkId`, and only then are
 * the codes and the items read, as both calls need that id. Part codes that the user types stay in
 * `typedCodes` and meet the items only on saving. A save starts up to three writes side by side,
 * for the preference, the parts and the switch, so one may succeed while another fails.
 */
import { allEnded } from '@/common/lib/all-ended';
import { HttpFailure } from '@/common/api/http';
import { editedRecord } from '@/common/api/keep-edits';
import { inTurn, saveEdits } from '@/common/api/save-edits';
import type { IntegrationPreference } from '@/common/api/vendors';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { type EditedRecord, keepRecord, together } from '@/common/forms/keep-record';
import { IntegrationService } from '@/common/integrations/integration-service';
import { isBlank } from '@/common/lib/model';
import { isEdited, lastRead, noteRead } from '@/common/lib/record-edits';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive, ref } from 'vue';
import { changedParts, type MappedItem, soldItems, type TypedCodes, withParts } from './items';

const SEDONA = 'sedona';

/** The codes that Sedona offers to choose from. */
async function readCodes(id: number) {
  // If one of the five requests fails, none of the codes are offered.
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
/** The settings that link the current dealer to Sedona. */
export function useIntegrationSettings(form: Form) {
  const states = useStates();
  const dealer_id = UserService.dealer_id!;
  const dealer = UserService.dealerInfo!;
  const isEditing = useCurrentState().value.name === 'app.dealer.integration_settings_edit';

  const isEnabled = () => dealer.sedonaIntegrationEnabled === true;
  // Admins see the settings even while Sedona is off, others only once it is on. This is fixed at
  // setup, so using the switch does not change it.
  const isShown = UserService.isAdmin() || isEnabled();
  // A copy, so that an unsaved switch does not reach the shared dealer record.
  const admin = reactive({ sedonaEnabled: isEnabled() });
  noteRead(admin);
  /** The id for calls to Sedona. Undefined until the address and the login of its service are stored. */
  const linkId = ref<number>();

  async function readPreference(): Promise<IntegrationPreference | null> {
    const found = await IntegrationService.getDealerIntegrationPreferences(dealer_id, SEDONA);
    if (!found) return null;
    noteRead(found);
    if (found.SedonaApiUrl && found.SedonaApiAuthToken) {
      // Must be set before the two reads below, which take the id from it. Both readings are
      // declared further down, but exist by now because of the `await` above.
      linkId.value = found.IntegrationId;
      void codes.read();
      void items.read();
    }
    return reactive(found);
  }
  /** Null if Sedona was never switched on. */
  const preference = useReading('integration settings', readPreference, {
    failed: 'An error occurred when retrieving integration parts.',
    isLater: !isShown,
  });
  // Not while editing, as each read yields a new record without the user's changes.
  if (!isEditing && isShown) whenBack(preference.read);
  const codes = useReading('Sedona data', () => readCodes(linkId.value!), {
    failed: 'An error occurred while retrieving Sedona data.',
    isLater: true,
  });

  async function readItems(): Promise<MappedItem[]> {
    const fromStore = Promise.all([
      CompanyStoreService.getSalesAppItems(dealer_id),
      CompanyStoreService.getSalesappCustomItems(dealer_id),
    ]);
    const mapped = IntegrationService.getIntegrationParts(linkId.value!);
    // Each side has its own message, so that the user learns which of the two could not be read.
    const [[sold, own], parts] = await Promise.all([
      named('An error occurred when retrieving Pellora parts.', fromStore),
      named('An error occurred when retrieving integration part mappings.', mapped),
    ]);
    return reactive(withParts(soldItems(sold.items, own.custom_items), parts));
  }
  const items = useReading('items', readItems, { isLater: true });
  /** Apart from the items, which are read late, and not at all while Sedona is out of order. */
  const typedCodes = reactive<TypedCodes>({});

  const writePreference = (edited: IntegrationPreference) =>
    saveEdits(`integration ${edited.IntegrationId}`, edited, {
      async read() {
        const now = await IntegrationService.getDealerIntegrationPreferences(dealer_id, SEDONA);
        // Null is a normal answer when the page opens, but here there is a record to save, so its
        // absence has to count as a failure.
        if (!now) throw new HttpFailure(404);
        return now;
      },
      write: (next) => IntegrationService.updateIntegrationPreferences(edited.IntegrationId, next),
    });

  async function writeParts({ IntegrationId }: IntegrationPreference): Promise<void> {
    // The user has typed them before a new sign-in, and saves before the items were read again.
    const isEarly = !items.value && linkId.value !== undefined && Object.keys(typedCodes).length > 0;
    if (isEarly) await items.read();
    // Without items `changedParts` finds nothing, and the save would pass as complete although the
    // typed codes were not sent. `isEarly` was determined before the read, so it still holds here.
    if (isEarly && !items.value) throw refusal('The items could not be read, so their parts are not saved yet.');
    const changed = changedParts(items.value ?? [], typedCodes, IntegrationId);
    await IntegrationService.updateIntegrationParts(IntegrationId, changed);
  }

  async function writeSwitch(): Promise<void> {
    // Taken before the call, so that what is noted afterwards is the value that was sent, even if
    // the switch has moved meanwhile.
    const { sedonaEnabled } = admin;
    try {
      await IntegrationService.createOrUpdateDealerIntegration(dealer_id, SEDONA, sedonaEnabled);
      // Skipped after a failure: the switch then still counts as edited, and the next save sends
      // it again.
      noteRead(admin, { sedonaEnabled });
    } finally {
      await dealer.getDealerIntegrations(dealer_id); // menus depend on what is switched on
    }
  }

  async function write(): Promise<void> {
    const { value: edited } = preference;
    try {
      // If Sedona was never switched on, `edited` is null and only the switch can be written.
      await allEnded([
        edited && writePreference(edited),
        edited && writeParts(edited),
        isEdited(admin) && writeSwitch(),
      ]);
    } catch (failure) {
      if (items.value) void items.read(); // their parts may be saved all the same
      throw failure;
    }
  }

  const parts: EditedRecord = {
    record: typedCodes,
    // `typeCode` drops an entry that equals the stored code again, so the record itself serves as
    // the list of changes.
    changes: () => typedCodes,
    take: (names) => Object.fromEntries(names.map((name) => [name, typedCodes[name]])),
    put: (typed) => void Object.assign(typedCodes, typed),
  };
  keepRecord(form, () => {
    const { value: edited } = preference;
    // Undefined means not read yet, so there is nothing to keep. Null means that there is no
    // preference, and the switch alone is kept.
    if (edited === undefined) return undefined;
    return together({ admin: editedRecord(admin), ...(edited && { preference: editedRecord(edited), parts }) });
  });
  const editor = useEditor(form, {
    mayEdit: isEditing,
    write: () => inTurn(`integrations of ${dealer_id}`, write),
    name: () => 'The integration settings',
    failed: 'Error Saving Integration Settings',
    saved: () => 'Integration Settings Saved.',
    leave: () => states.closeTo('app.dealer.integration_settings_view', { dealer_id }),
  });
  /** After a failed save, the tabs mark errors. */
  const hasFailed = ref(false);

  return reactive({
    ...editor,
    isShown,
    admin,
    isLinked: computed(() => linkId.value !== undefined),
    preference,
    codes,
    items,
    typedCodes,
    hasFailed,

    async testSedonaSettings(): Promise<void> {
      // These are the values in the form, so a connection can be tried before it is saved. Needs a
      // preference that has been read and is not null.
      const { SedonaApiUrl, SedonaApiAuthToken } = preference.value!;
      await named(
        'Error Connecting to Sedona. Please Check Your URL and Credentials.',
        IntegrationService.getSedonaVersion(SedonaApiUrl, SedonaApiAuthToken),
      );
      alerts.push({ type: 'success', text: 'Sedona Connection Successful!' });
    },

    /**
     * Also saves settings that are still incomplete, because the codes can only be chosen after Sedona can be reached. A
     * field that was filled in can't be emptied.
     */
    async sendIntegrationChanges(): Promise<void> {
      const stored: Record<string, unknown> = { ...(preference.value && lastRead(preference.value)) };
      // A required field that is empty now stops the save only if it had a stored value. With a
      // stored address and no stored login, clearing the address stops it, while leaving the login
      // empty does not.
      const isEmptied = form.wrong().some(({ name, errors }) => 'required' in errors && !isBlank(stored[name]));
      // If a field was emptied, `||` ends here and nothing is saved.
      hasFailed.value = isEmptied || !(await editor.save());
      if (isEmptied) form.check();
    },
  });
}
export type IntegrationSettings = ReturnType<typeof useIntegrationSettings>;
