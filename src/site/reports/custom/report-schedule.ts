/*
 * Reads a report's mail schedule, together with the people and time zones to choose from, and
 * gives a dialog one reactive object to work with. The three readings run independently, so the
 * lists may arrive before or after the report. Edits are made on the reactive report itself, and
 * the form follows them through keepRecord. Saving and deleting share one path that ends by
 * closing the dialog.
 */
import { editedRecord } from '@/common/api/keep-edits';
import { TIME_ZONES_NAMES_WINDOWS_SERVER } from '@/common/config/time-zones';
import { useForm } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import type { Entry } from '@/common/widgets/entries';
import { computed, reactive } from 'vue';

/** The user's own schedule for the business figures. The report that is used for downloads doesn't count. */
export async function userSchedule(DealerId: number): Promise<CustomReport> {
  // Needs a signed-in user. The first match wins; if there is none, the result is a new report
  // that isn't stored until somebody saves it.
  const reports = await CustomReportsService.getAllReportsForUser(DealerId, UserService.user!.id);
  return (
    reports.find(({ isAnalytics, CustomRequest }) => isAnalytics && !CustomRequest.ondemand) ??
    new CustomReport({
      DealerId,
      ReportName: 'Business Health Report',
      Custom: true,
      CustomRequest: { type: 'business_analytics' },
    })
  );
}

async function readPeople(): Promise<Entry<string>[]> {
  // Without dealer info the list is empty, which is no failure.
  const personnel = (await UserService.dealerInfo?.getPersonnelNames()) ?? [];
  return personnel.map(({ email, display }) => ({ value: email, label: email, caption: display }));
}
async function readTimeZones(dealerId: number): Promise<Entry<string>[]> {
  const all = await CustomRolesService.getTimeZones(dealerId);
  // Zones with a name outside the known list are dropped, and the rest keep the order in which
  // they came.
  return all
    .filter(({ name }) => TIME_ZONES_NAMES_WINDOWS_SERVER.includes(name))
    .map(({ name }) => ({ value: name, label: name }));
}

/** Who gets a report by mail, and when. */
export function useReportSchedule(id: number | undefined, close: (how: 'saved' | 'deleted') => void) {
  const form = useForm();
  const dealerId = UserService.dealer_id!;

  // Without an id this falls back to the user's own schedule. The report is made reactive here so
  // that edits in the fields are noticed.
  const reading = useReading(
    'schedule',
    async () => reactive(await (id ? CustomReportsService.getReport(id) : userSchedule(dealerId))),
    { failed: 'Error retrieving saved reports' },
  );
  const people = useReading('personnel', readPeople, { failed: 'Error retrieving personnel' });
  const timeZones = useReading('time zones', () => readTimeZones(dealerId), { failed: 'Unable to get time zones' });
  const report = computed(() => reading.value);
  // A function and not the report, because there is nothing to keep until the reading has ended.
  keepRecord(form, () => reading.value && editedRecord(reading.value));

  async function change(work: Promise<void>, how: 'saved' | 'deleted', failed: string): Promise<void> {
    // If this rejects, the steps below are skipped: no success message, the form keeps its changes
    // and the dialog stays open.
    await named(failed, work);
    alerts.push({ type: 'success', text: `Report schedule ${how} successfully` });
    // Comes before close, so that the form no longer counts as edited when the dialog goes away.
    form.pristine();
    close(how);
  }

  return reactive({
    reading,
    report,
    /** Who may not see a report can't have it sent to others either. */
    maySend: computed(() =>
      report.value?.Custom ? UserService.canViewBusinessAnalytics() : UserService.canViewReportingAnalytics(),
    ),
    people: computed(() => people.value ?? []),
    timeZones: computed(() => timeZones.value ?? []),
    // Can be called only once the report has been read; the same goes for remove.
    save: () => change(report.value!.save(), 'saved', 'Error saving report schedule'),
    remove: () => change(report.value!.delete(), 'deleted', 'Error deleting report schedule'),
  });
}
