import { TIME_ZONES_NAMES_WINDOWS_SERVER } from '@/common/config/time-zones';
import { useForm } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { told } from '@/common/ui/told';
import type { Entry } from '@/common/widgets/entries';
import { useAsyncState } from '@vueuse/core';
import { computed, reactive } from 'vue';

/** The user's own schedule of the business figures. What their downloads are made from is none. */
export async function ownSchedule(): Promise<CustomReport> {
  const reports = await CustomReportsService.getAllReportsForUser(UserService.dealer_id!, UserService.user!.id);
  return (
    reports.find(({ isAnalytics, CustomRequest }) => isAnalytics && !CustomRequest.ondemand) ??
    new CustomReport({
      ReportName: 'Business Health Report',
      Custom: true,
      CustomRequest: { type: 'business_analytics' },
    })
  );
}

async function people(): Promise<Entry<string>[]> {
  const personnel = (await UserService.dealerInfo?.getPersonnelNames()) ?? [];
  return personnel.map(({ email, display }) => ({ value: email, label: email, caption: display }));
}
async function timeZones(): Promise<Entry<string>[]> {
  const all = await CustomRolesService.getTimeZones(UserService.dealer_id!);
  return all
    .filter(({ name }) => TIME_ZONES_NAMES_WINDOWS_SERVER.includes(name))
    .map(({ name }) => ({ value: name, label: name }));
}

/** The user knows of a failure. */
const TOLD = { onError: log.debug };

/** Who gets a report by mail, and when. */
export function useReportSchedule(id: number | undefined, close: (how: 'saved' | 'deleted') => void) {
  const form = useForm();
  keepUnsaved(form, () => `schedule of report ${id ?? 'new'}`);

  const read = () => told('Error retrieving saved reports', id ? CustomReportsService.getReport(id) : ownSchedule());
  const { state: report, error, execute } = useAsyncState(read, undefined, { ...TOLD, shallow: false });
  const personnel = useAsyncState(() => told('Error retrieving personnel', people()), [], TOLD);
  const zones = useAsyncState(() => told('Unable to get time zones', timeZones()), [], TOLD);

  async function change(work: Promise<void>, how: 'saved' | 'deleted', failed: string): Promise<void> {
    try {
      await work;
    } catch (json) {
      alerts.push({ type: 'error', text: failed, json });
      return;
    }
    alerts.push({ type: 'success', text: `Report schedule ${how} successfully` });
    form.pristine();
    close(how);
  }

  return reactive({
    report,
    hasFailed: computed(() => Boolean(error.value)),
    load: () => execute(),
    people: personnel.state,
    timeZones: zones.state,
    recipients: computed({
      get: () => report.value!.EmailList.split(' ').filter(Boolean),
      set: (addresses) => {
        report.value!.EmailList = addresses.join(' ');
      },
    }),
    save: () => change(report.value!.save(), 'saved', 'Error saving report schedule'),
    remove: () => change(report.value!.delete(), 'deleted', 'Error deleting report schedule'),
  });
}
