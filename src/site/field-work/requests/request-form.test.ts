/*
 * Checks that a new request keeps the suggested technician, or the user's decision against it,
 * when its draft is collected and later restored. Each row acts on a newly mounted form, which is
 * unmounted before the draft is restored and a second form is mounted. The rows share one test
 * cloud and one sign-in.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { keepUnsaved } from '@/common/forms/keep-text';
import { UserService } from '@/common/session/user-service';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { flushPromises, mount } from '@vue/test-utils';
import { beforeAll, expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { useRequestForm } from './request-form';

const { fetch, as } = testCloud();
transport.send = fetch;
beforeAll(async () => {
  const { user } = await as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

/** A new request for a system, when the nearest technician is known. */
async function open() {
  // `mount` runs `setup` synchronously, so this is assigned before it is first used below.
  let form!: ReturnType<typeof useRequestForm>;
  const setup = () => {
    form = useRequestForm({ systemId: 5013 }, () => {});
    keepUnsaved(form.form);
    return () => null;
  };
  const page = mount({ setup });
  // `null` also counts as defined, so the wait ends even when nobody is suggested, as after a
  // restored "nobody".
  await expect.poll(() => form.nearest.value).toBeDefined();
  await flushPromises();
  return { ...form, page };
}

// The last function turns the suggested id into the one expected after the restore.
test.each<[string, (form: Awaited<ReturnType<typeof open>>) => unknown, (nearest: unknown) => unknown]>([
  ['has removed them', ({ chooseTechnician }) => chooseTechnician(null), () => ''],
  ['has chosen somebody else', ({ chooseTechnician }) => chooseTechnician(7), () => 7],
  ['has only typed a note', ({ draft }) => (draft.Notes = 'Back door'), (nearest) => nearest],
])('the nearest technician is suggested, and the user %s: that is so after the next sign-in, too', async (...row) => {
  const [, act, expected] = row;
  const before = await open();
  const nearest = before.draft.TechnicianId;
  expect([Boolean(nearest), before.form.dirty]).toEqual([true, false]);
  await act(before);
  expect(before.form.dirty).toBe(true);
  const typed = collectDrafts();
  before.page.unmount();

  restoreDrafts(typed);
  const after = await open();
  expect([after.draft.TechnicianId, after.form.dirty]).toEqual([expected(nearest), true]);
  after.page.unmount();
});
