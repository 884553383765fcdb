import { appProperties } from '@/common/config/app-properties';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import type { AutoProgStatus } from '@/common/systems/editor/auto-prog-status';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { beforeEach, expect, test, vi } from 'vitest';
import { reactive } from 'vue';
import AutoProgBanner from './auto-prog-banner.vue';

const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString();

function show(Status: AutoProgStatus['Status'], NextAttempt: string) {
  const autoProgStatus: AutoProgStatus = { Status, NextAttempt, SchedulerJobGroupId: 9 };
  const screen = reactive({ autoProgStatus, checkAutoProgStatus: async () => {}, stopChecking() {} });
  const global = {
    plugins: [[Quasar, {}] as never],
    config: { errorHandler: (failure: unknown) => showFailure(failure) },
  };
  const banner = mount(AutoProgBanner, { props: { screen }, global });
  return { screen, banner };
}

beforeEach(() => {
  appProperties.type = 'tradewell';
  UserService.user = { accessible_type: 'Dealer', role: 'admin' } as typeof UserService.user;
});

test.each([
  ['scheduled', -2, 'Auto Programming Scheduled'],
  ['complete', 22, 'Auto Programming Complete'],
  ['complete', 26, ''],
  ['unknown', 0, ''],
] as const)('an order that is "%s", %i hours after its attempt', (status, hours, text) => {
  expect(show(status, hoursAgo(hours)).banner.text()).toBe(text);
});

test('the notice is gone as soon as another panel has taken the place of the programmed one', async () => {
  const { screen, banner } = show('complete', hoursAgo(1));
  screen.checkAutoProgStatus = async () => void (screen.autoProgStatus = { Status: 'unknown' });
  ControlSystemsService.changes++;
  await flushPromises();
  expect(banner.text()).toBe('');
});

test('an order is shown as canceled only after that has worked, and the next order is shown again', async () => {
  const abort = vi.spyOn(JobSchedulerService, 'abortJobGroup').mockRejectedValueOnce('no answer').mockResolvedValue();
  const { screen, banner } = show('running', hoursAgo(0));
  await banner.get('button').trigger('click');
  await flushPromises();
  expect(alerts.splice(0)).toMatchObject([{ text: 'Error Canceling Auto Programming' }]);
  expect(banner.text()).toContain('Auto Programming In Progress');

  await banner.get('button').trigger('click');
  await flushPromises();
  expect(abort).toHaveBeenLastCalledWith(9);
  screen.autoProgStatus = { ...screen.autoProgStatus, Status: 'fail' };
  await flushPromises();
  expect(banner.text()).toBe('Auto Programming Canceled');
  screen.autoProgStatus = { ...screen.autoProgStatus, Status: 'new', SchedulerJobGroupId: 10 };
  await flushPromises();
  expect(banner.text()).toBe('Auto Programming Initiated');
});
