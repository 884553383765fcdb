import { useForm } from '@/common/forms/form';
import { validate } from '@/common/forms/rules';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { isEdited } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved, mayLeave } from '@/common/ui/leaving';
import type { Entry } from '@/common/widgets/entries';
import { nextTick, reactive, ref, shallowRef } from 'vue';
import { openReportViewer } from '../custom/viewer';

const isEmail = (address: string) => Object.keys(validate(address, { type: 'email' })).length === 0;
const addressesIn = (text: unknown) =>
  String(text)
    .split(/[\s,;]+/)
    .filter(Boolean);

/** Recipients, however the user parts them. A blank stands between them in the record. */
export const RECIPIENTS = {
  format: { parse: (text: unknown) => addressesIn(text).join(' ') },
  checks: { emails: (list: unknown) => addressesIn(list).every(isEmail) },
  messages: { emails: 'E-mail addresses, with a blank between them' },
};

/** The report in the editor, and those that the user has saved. */
export function useDealerReports() {
  const dealerId = UserService.dealer_id!;
  const form = useForm();
  const report = ref<CustomReport>();
  const state = ref<'loading' | 'ready' | 'failed'>('loading');
  /** Its name, its format and its schedule are asked for. */
  const isSaving = ref(false);
  const saved = shallowRef<readonly CustomReport[]>([]);
  const timeZones = shallowRef<readonly Entry<string>[]>([]);
  const people = shallowRef<readonly Entry<number | null>[]>([]);
  const [begin, beginList] = [lastRun(), lastRun()];

  /** A question that was only run is nothing to lose. */
  const isUnsaved = () => isSaving.value && form.dirty;
  const unsaved: typeof form = Object.create(form, { dirty: { get: isUnsaved } });
  keepUnsaved(unsaved, () => report.value?.Id);

  async function show(next: CustomReport): Promise<void> {
    begin(); // a blank one that is still on its way comes too late
    report.value = next;
    state.value = 'ready';
    await nextTick(); // fields that go with their report take what was typed along
    form.pristine();
  }

  async function resetReport(): Promise<void> {
    const isLate = begin();
    isSaving.value = false;
    if (!report.value) state.value = 'loading';
    try {
      const blank = await CustomReportsService.newReport();
      if (!isLate()) await show(blank);
    } catch (json) {
      if (isLate()) return;
      if (!report.value) state.value = 'failed';
      alerts.push({ type: 'error', text: 'Error with custom report server.', json });
    }
  }

  async function editReport(stored: CustomReport): Promise<boolean> {
    if (!(await mayLeave(isUnsaved))) return false;
    isSaving.value = true;
    await show(new CustomReport(stored));
    return true;
  }

  async function loadSaved(): Promise<void> {
    const isLate = beginList();
    try {
      const all = await CustomReportsService.getAllReportsForUser(dealerId, UserService.user!.id);
      if (!isLate()) saved.value = all.filter(({ CustomRequest }) => CustomRequest.type !== 'business_analytics');
    } catch (json) {
      if (!isLate()) alerts.push({ type: 'error', text: 'Error retrieving saved reports.', json });
    }
  }

  /** In a tab of its own, which only a click can open: nothing may be waited for before. */
  function runCustomReport(stored?: CustomReport): void {
    openReportViewer(stored ?? (report.value as CustomReport));
    if (stored && !isUnsaved()) void show(new CustomReport(stored));
  }

  async function saveCustomReport(): Promise<void> {
    const sent = report.value!;
    try {
      await sent.save();
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error saving report.', json });
      return;
    }
    alerts.push({ type: 'success', text: 'Report was saved.' });
    if (report.value === sent && !isEdited(sent)) form.pristine(); // else somebody went on typing
    await loadSaved();
  }

  async function deleteCustomReport(stored: CustomReport): Promise<void> {
    try {
      await stored.delete();
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error deleting report.', json });
      return;
    }
    alerts.push({ type: 'success', text: 'Report was deleted.' });
    if (report.value?.Id === stored.Id) void resetReport();
    await loadSaved();
  }

  async function loadTimeZones(): Promise<void> {
    try {
      const zones = await CustomRolesService.getTimeZones(dealerId);
      timeZones.value = zones.map(({ name }) => ({ value: name, label: name }));
    } catch (json) {
      alerts.push({ type: 'error', text: 'Unable to get time zones', json });
    }
  }
  async function loadPeople(): Promise<void> {
    const names = (await UserService.dealerInfo?.getPersonnelNames()) ?? [];
    people.value = [{ value: null, label: 'Any' }, ...names.map(({ id, display }) => ({ value: id, label: display }))];
  }

  void resetReport();
  void loadSaved();
  void loadTimeZones();
  loadPeople().catch(log.error);

  return reactive({
    form,
    report,
    state,
    isSaving,
    saved,
    timeZones,
    people,
    resetReport,
    editReport,
    runCustomReport,
    saveCustomReport,
    deleteCustomReport,
  });
}
