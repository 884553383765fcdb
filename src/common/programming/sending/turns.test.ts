import { wait } from '@/common/lib/wait';
import { expect, test } from 'vitest';
import { inOrder } from './turns';

test('changes of a panel that was never connected follow each other, as the first one also sends all other lists', async () => {
  const steps: string[] = [];
  const change = (what: string) => async () => {
    steps.push(`${what} begins`);
    await wait(1);
    steps.push(`${what} ends`);
  };
  await Promise.all([
    inOrder(1, ['zone_informations'], change('zone')),
    inOrder(1, ['output_informations'], change('output')),
  ]);
  expect(steps).toEqual(['zone begins', 'zone ends', 'output begins', 'output ends']);
});
