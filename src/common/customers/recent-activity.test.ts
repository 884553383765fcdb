/*
 * Checks the stored lists of recent systems and search texts through `localStorage`: their order,
 * their limit, removal and the separation by user. The storage is emptied and user 1 signs in
 * before each test, because the id of the current user is part of the storage key.
 */
import { beforeEach, expect, test } from 'vitest';
import { UserService } from '@/common/session/user-service';
import { RecentActivityService } from './recent-activity';

const signIn = (id: number) =>
  UserService.setUser({ id, email: `${id}@example.com`, accessible_type: 'Dealer', accessible_id: 741 });
beforeEach(() => {
  localStorage.clear();
  signIn(1);
});

const { system, customer } = RecentActivityService.props.storageKeys;
const open = (id: number) =>
  RecentActivityService.updateList(system, { id, customer_id: 1, customer_name: 'Ann', name: `S${id}` });
const ids = () => RecentActivityService.getList(system).map(({ id }) => id);

test('the last five, newest first, none twice', () => {
  expect(ids()).toEqual([]);
  for (const id of [1, 2, 3, 2]) open(id);
  expect(ids()).toEqual([2, 3, 1]);
  // Six entries would be 6, 5, 4, 2, 3, 1. The limit is five, so the oldest, 1, drops out.
  for (const id of [4, 5, 6]) open(id);
  expect(ids()).toEqual([6, 5, 4, 2, 3]);
  for (const text of ['lee', 'ann', 'lee']) RecentActivityService.updateList(customer, text);
  expect(RecentActivityService.getList(customer)).toEqual(['lee', 'ann']);
});

test('a system that is gone leaves the list, however its id is written', () => {
  for (const id of [1, 2]) open(id);
  // Ids are compared as numbers, so the text '2' removes system 2. No entry has the id 9, so that
  // call changes nothing.
  RecentActivityService.removeSystem('2');
  RecentActivityService.removeSystem(9);
  expect(ids()).toEqual([1]);
});

test('the next user of the phone has lists of their own', () => {
  open(1);
  RecentActivityService.updateList(customer, 'lee');
  signIn(2);
  expect([ids(), RecentActivityService.getList(customer)]).toEqual([[], []]);
  signIn(1);
  expect(ids()).toEqual([1]);
});
