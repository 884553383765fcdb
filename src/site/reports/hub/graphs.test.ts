/*
 * Checks that a slow answer for one graph can't overwrite the graph chosen after it. The transport
 * is replaced halfway, to hold back the system numbers until the user numbers are on the screen.
 */
import { transport } from '@/common/api/http';
import { wait } from '@/common/lib/wait';
import { flushPromises } from '@vue/test-utils';
import { effectScope } from 'vue';
import { beforeAll, expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { useGraphs } from './graphs';

const { fetch, as } = testCloud();
transport.send = fetch;
beforeAll(async () => {
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
});

test("late numbers don't replace those of a graph that was chosen since", async () => {
  const graphs = effectScope().run(() => useGraphs(741))!;
  await expect.poll(() => graphs.isBusy).toBe(false);
  // Three months give four points, and twelve give thirteen below.
  expect(graphs.chart).toMatchObject({ kind: 'line', names: { length: 4 } });

  let answer = () => {};
  const held = new Promise<void>((resolve) => (answer = resolve));
  transport.send = async (request) => {
    const isSystem = new URL(request.url).pathname.endsWith('GetControlSystems');
    if (isSystem) await held;
    return fetch(request);
  };
  // Not awaited, since its requests hang until answer is called.
  void graphs.graphChange(12);
  graphs.choose('users');
  await expect.poll(() => graphs.isBusy).toBe(false);
  const { chart } = graphs;
  expect(chart).toMatchObject({ kind: 'bars', names: { length: 13 } });
  answer();
  await flushPromises();
  await wait(50);
  // The very same object: the late numbers haven't even caused the chart to be computed again.
  expect(graphs.chart).toBe(chart);
});
