/*
 * Tests the mail schedule of a report against the test cloud, with the real services and forms in
 * between. It covers which schedule a user gets, what happens when two people change the same
 * recipients, and whether an unsaved change outlives its page. Each test signs in first, because
 * the services read the user and the dealer from UserService.
 */
import { transport } from '@/common/api/http';
import { useForm, useOuterForm } from '@/common/forms/form';
import { keepUnsaved } from '@/common/forms/keep-text';
import { whileSaving } from '@/common/forms/while-saving';
import { clearServices } from '@/common/lib/service';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { UserService } from '@/common/session/user-service';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { defineComponent, h, reactive } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import RecipientsField from './recipients-field.vue';
import { userSchedule, useReportSchedule } from './report-schedule';

const { fetch, as } = testCloud();
// All requests of the services now end in the test cloud, whose data the tests share.
transport.send = fetch;

async function signIn(email: string): Promise<void> {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
  UserService.setUser(user);
}

// The first user has no stored schedule and gets a new one with the own address filled in; the
// second gets the stored one.
test.each([
  ['admin@example.com', { isNew: true, EmailList: ['admin@example.com'], CronExpression: '0 0 * 1 * ? *' }],
  ['office@example.com', { Id: 108011, TimeZone: 'Pacific Standard Time' }],
])('%s gets the own schedule, and not the report for downloads', async (email, schedule) => {
  await signIn(email);
  expect(await userSchedule(741)).toMatchObject(schedule);
});

/** The form for the recipients of a report. */
async function openRecipients(id: number) {
  const report = reactive(await CustomReportsService.getReport(id));
  let form!: ReturnType<typeof useForm>;
  // Does what v-model would do in a template: the field's new list is written back to the report.
  const write = (list: string[]) => (report.EmailList = list);
  const Page = defineComponent(() => {
    form = useForm();
    const field = { name: 'EmailList', required: true, people: [], 'onUpdate:modelValue': write };
    return () => h(RecipientsField, { ...field, modelValue: report.EmailList });
  });
  mount(Page, { global: { plugins: [[Quasar, {}] as never] } });
  return { report, save: () => whileSaving(form, () => report.save()) };
}

test('two people remove a different one of two recipients: the report keeps one until somebody chooses another', async () => {
  await signIn('admin@example.com');
  // Both copies are read before either is changed, so both start from the same two recipients.
  const [theirs, mine] = [await openRecipients(108004), await openRecipients(108004)];
  const [first, second] = mine.report.EmailList;
  theirs.report.EmailList = [first];
  await theirs.save();
  clearServices(); // the colleague has a session of their own
  await signIn('admin@example.com');
  mine.report.EmailList = [second];
  // One removed the second address and the other the first, so both removals together leave
  // nobody. The field is required, so the save is refused and the stored report keeps the
  // colleague's list.
  await expect(mine.save()).rejects.toThrow('A colleague has changed this meanwhile');
  expect(mine.report.EmailList).toEqual([]);
  expect((await CustomReportsService.getReport(108004)).EmailList).toEqual([first]);

  mine.report.EmailList = ['boss@example.com'];
  await mine.save();
  expect((await CustomReportsService.getReport(108004)).EmailList).toEqual(['boss@example.com']);
});

test('another hour for a report is not lost with the session', async () => {
  await signIn('office@example.com');
  async function open() {
    let schedule!: ReturnType<typeof useReportSchedule>;
    // A child of Page, because it asks for the form that useReportSchedule makes there.
    const Frame = defineComponent(() => {
      keepUnsaved(useOuterForm()!);
      return () => null;
    });
    const Page = defineComponent(() => {
      schedule = useReportSchedule(108011, () => {});
      return () => h(Frame);
    });
    const page = mount(Page);
    // The report is undefined until its reading has ended.
    await expect.poll(() => schedule.report).toBeDefined();
    return { report: schedule.report!, page };
  }
  const before = await open();
  before.report.MeridianTimeDisplay = { hour: 11, indicator: 'PM' };
  // Taken after the edit, so it holds the new hour and is what the reopened report must equal.
  const body = before.report.toJson();
  // Collected while the page is still mounted, as its form holds the change.
  const typed = collectDrafts();
  before.page.unmount();

  restoreDrafts(typed);
  expect((await open()).report.toJson()).toEqual(body);
});
