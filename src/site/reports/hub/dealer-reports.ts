import { editedRecord } from '@/common/api/keep-edits';
import { hasStatus } from '@/common/api/http';
import { useEditor } from '@/common/forms/editor';
import { useForm } from '@/common/forms/form';
import { keepRecord, together } from '@/common/forms/keep-record';
import { validate } from '@/common/forms/rules';
import { lastRun } from '@/common/lib/last-run';
import { copy } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { hasDraft } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { type Reading, useReading } from '@/common/ui/reading';
import type { Entry } from '@/common/widgets/entries';
import { computed, nextTick, reactive, toRef, watch } from 'vue';
import { openReportViewer } from '../custom/viewer';

const isEmail = (address: string) => Object.keys(validate(address, { type: 'email' })).length === 0;
const addressesIn = (text: unknown) =>
  String(text)
    .split(/[\s,;]+/)
    .filter(Boolean);

/**
 * The e-mail addresses of the recipients. Users may separate them in any way; they are stored with spaces in between.
 */
export const RECIPIENTS = {
  format: { parse: (text: unknown) => addressesIn(text).join(' ') },
  checks: { emails: (list: unknown) => addressesIn(list).every(isEmail) },
  messages: { emails: 'E-mail addresses, with a blank between them' },
};

/** The name under which the text of an unsaved report is kept. */
const NEW = 'new report';

/** The report in the editor, and those that the user has saved. */
export function useDealerReports() {
  const dealerId = UserService.dealer_id!;
  const userId = UserService.user!.id;
  const form = useForm();
  /** Whether the form also asks for name, format and schedule. */
  const page = reactive({ isSaving: false });
  noteRead(page);
  const begin = lastRun();
  /** The values with which a new report begins. */
  let blank = new CustomReport({ DealerId: dealerId });

  const reading: Reading<CustomReport> = useReading(
    'report form',
    async () => {
      const isLate = begin();
      blank = await CustomReportsService.newReport(dealerId);
      if (isLate()) return reading.value!; // another one was opened meanwhile
      form.pristine();
      return reactive(new CustomReport(blank));
    },
    { failed: 'Error with custom report server.' },
  );
  const saved = useReading(
    'saved reports',
    async () => {
      const all = await CustomReportsService.getAllReportsForUser(dealerId, userId);
      return all.filter(({ CustomRequest }) => CustomRequest.type !== 'business_analytics');
    },
    { failed: 'Error retrieving saved reports.' },
  );
  const timeZones = useReading(
    'time zones',
    async () => {
      const zones = await CustomRolesService.getTimeZones(dealerId);
      return zones.map(({ name }): Entry<string> => ({ value: name, label: name }));
    },
    { failed: 'Unable to get time zones' },
  );
  const people = useReading('personnel', async () => {
    const names = (await UserService.dealerInfo?.getPersonnelNames()) ?? [];
    return names.map(({ id, display }): Entry<number> => ({ value: id, label: display }));
  });

  keepRecord(form, () => reading.value && together({ report: editedRecord(reading.value), page: editedRecord(page) }));
  /** A report that was only run, and not to be saved, is no loss. */
  const isUnsaved = () => page.isSaving && form.dirty;
  /** The last save, and reading the list after it. */
  let saving: Promise<unknown> = Promise.resolve();
  async function write(): Promise<void> {
    const report = reading.value!;
    const work = report.save();
    saving = work.then(saved.read, () => {});
    try {
      await work;
    } catch (failure) {
      if (!report.Id || !hasStatus(failure, 404)) throw failure;
      report.Id = undefined;
      void saved.read();
      throw refusal('A colleague has deleted this report meanwhile. Saving again stores yours as a new one.');
    }
  }
  const editor = useEditor(form, {
    guard: { isUnsaved },
    write,
    name: () => `The report ${reading.value!.ReportName}`,
    of: () => reading.value?.Id ?? NEW,
    failed: 'Error saving report.',
    saved: () => 'Report was saved.',
    leave: () => beginAnew(),
  });

  function show(report: CustomReport): void {
    begin();
    form.pristine();
    reading.value = reactive(new CustomReport(report));
  }
  function edit(stored: CustomReport): void {
    page.isSaving = true;
    show(stored);
  }
  /** Opens a new report. It can begin with the question of another one, but never replaces that. */
  async function beginAnew({ ConfigData } = blank): Promise<void> {
    page.isSaving = false;
    show(blank);
    const begun = reading.value!;
    await nextTick(); // what is changed from now on counts as edited
    begun.ConfigData = copy(ConfigData);
  }
  // Opens the saved report whose unsaved text was kept when the last session ended.
  watch(
    () => saved.value?.find(({ Id }) => hasDraft(Id)),
    (stored) => edit(stored!),
    { once: true },
  );

  return reactive({
    form,
    reading,
    isSaving: toRef(page, 'isSaving'),
    saved: computed(() => saved.value ?? []),
    timeZones: computed(() => timeZones.value ?? []),
    people: computed((): Entry<number | null>[] => [{ value: null, label: 'Any' }, ...(people.value ?? [])]),
    resetReport: () => beginAnew(),
    saveCustomReport: () => editor.save(),

    async editReport(stored: CustomReport): Promise<void> {
      if (!(await editor.mayLeave())) return;
      const isLate = begin();
      await Popups.busy(saving, 'Saving...', begin); // until then the list can have it as it was before
      if (!isLate()) edit(saved.value?.find(({ Id }) => Id === stored.Id) ?? stored);
    },
    /** Opens a new tab, which browsers only allow directly in a click. So nothing may be awaited before. */
    runCustomReport(stored?: CustomReport): void {
      openReportViewer(stored ?? reading.value!);
      if (stored && !isUnsaved()) void beginAnew(stored);
    },
    async deleteCustomReport(stored: CustomReport): Promise<void> {
      await named('Error deleting report.', stored.delete());
      alerts.push({ type: 'success', text: 'Report was deleted.' });
      if (reading.value?.Id === stored.Id) void beginAnew();
      await saved.read();
    },
  });
}
