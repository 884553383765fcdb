/*
 * Checks that paths are followed through own members only, that values are compared without
 * conversion, and that a computed notices members added later.
 */
import { expect, test } from 'vitest';
import { computed, reactive } from 'vue';
import { DoesNestedPropertyExist, indexOfByPropertyValue, propertyExistsAndEquals } from './nested';

test.each([
  [{ a: { b: null } }, 'a.b', true],
  [{ a: [{ b: 0 }] }, 'a.0.b', true],
  [{ a: 0 }, 'a.b', false],
  [{ a: {} }, 'a.toString', false],
  [null, 'a', false],
])('%j holds %s: %j', (record, path, holds) => {
  expect(DoesNestedPropertyExist(record, path)).toBe(holds);
});

test.each([
  [{ a: { b: 404 } }, 404, true],
  [{ a: { b: '404' } }, 404, false],
  [{ a: { b: null } }, null, true],
  [{ a: {} }, undefined, false],
  [undefined, 404, false],
])('a.b of %j is %j: %j', (record, value, equals) => {
  expect(propertyExistsAndEquals(record, 'a.b', value)).toBe(equals);
});

test('a record is found by the exact value of a member', () => {
  const roles: { id?: number | string }[] = [{}, { id: '2' }, { id: 2 }];
  // The entry `{}` also reads as undefined, but it does not own an `id`, so the search for
  // undefined finds nothing.
  expect([2, 3, undefined].map((id) => indexOfByPropertyValue(roles, 'id', id))).toEqual([2, -1, -1]);
});

test('a page that asks is told when a member arrives', () => {
  const user = reactive<{ role?: { name?: string } }>({});
  const hasName = computed(() => DoesNestedPropertyExist(user, 'role.name'));
  // A computed is evaluated only when read. These reads between the changes make it cache false
  // and track the missing member.
  expect(hasName.value).toBe(false);
  user.role = {};
  expect(hasName.value).toBe(false);
  user.role.name = 'admin';
  expect(hasName.value).toBe(true);
});
