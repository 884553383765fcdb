import { transport } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { userSchedule } from './report-schedule';

const { fetch, as } = testCloud();
transport.send = fetch;

test.each([
  ['admin@example.com', { isNew: true, EmailList: ['admin@example.com'], CronExpression: '0 0 * 1 * ? *' }],
  ['office@example.com', { Id: 108011, TimeZone: 'Pacific Standard Time' }],
])('%s gets the own schedule, and not the report for downloads', async (email, schedule) => {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
  UserService.setUser(user);
  expect(await userSchedule(741)).toMatchObject(schedule);
});
