import { wire } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { ownSchedule } from './report-schedule';

const { fetch, as } = testCloud();
wire.send = fetch;

test.each([
  ['admin@example.com', { isNew: true, EmailList: ['admin@example.com'], CronExpression: '0 0 * 1 * ? *' }],
  ['office@example.com', { Id: 108011, TimeZone: 'Pacific Standard Time' }],
])('%s finds the own schedule, not what downloads are made from', async (email, schedule) => {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
  UserService.setUser(user);
  expect(await ownSchedule(741)).toMatchObject(schedule);
});
