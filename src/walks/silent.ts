import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { nameIn } from '@/common/programming/item-keys';
import { openPanel } from '@/common/programming/testing';
import { openSystem } from '@/common/systems/testing';
import { sendConcept } from '@/site/programming/session/sending';
import { onOwnPage } from './corrections';
import type { Wish } from './ledger';
import type { Walk } from './walk';

/** How long somebody is asked to wait for another panel that may still answer, and for the own change. */
const PATIENCE = 120_000;

/** Changes somebody on one panel, and perhaps on others. Who is being deleted can't be changed as well. */
async function changeUser(walk: Walk, earlier: readonly Wish[] = []): Promise<readonly Wish[]> {
  const isGone = (name: string) => earlier.some((wish) => wish.name === name && !wish.gets);
  const name = walk.pick(walk.ledger.names(walk.id, 'user_codes').filter((one) => !isGone(one)));
  walk.note(`   ${name} is opened on ${walk.id}`);
  const { places = [], gets } = (await onOwnPage(walk, [name], 1000)) ?? {};
  const there = places.filter((id) => walk.ledger.names(id, 'user_codes').includes(name));
  return there.map((id) => ({ id, list: 'user_codes', name, gets }));
}

/** The panel never answers the order for this output, which stays unsent. */
async function changeOutput({ id, customer, cloud, newName, press }: Walk): Promise<void> {
  const panel = await openPanel(id, customer);
  const output = panel.output_informations?.find((one) => nameIn(one));
  if (!output) return;
  const name = newName('');
  const change = `   ${nameIn(output)} is renamed to ${name} on ${id}`;
  output.name = name;
  await cloud.turn('jobs', { id, result: 'never' });
  void press(change, () => sendConcept(panel, 'output_informations'));
}

/** A panel doesn't answer. What else somebody changes meanwhile must not wait for it, there or on other panels. */
export async function workBesideSilent(walk: Walk): Promise<void> {
  const { id, ids, customer, cloud, ledger, chance, pick, note } = walk;
  const others = ids.filter((one) => one !== id);
  const silent = pick(others.length ? others : [id]);
  const isOneOrder = !others.length || chance() < 0.5;
  note(isOneOrder ? `an order for ${silent} is never answered` : `${silent} does not answer any more`);
  let earlier: readonly Wish[] = [];
  if (isOneOrder) await changeOutput({ ...walk, id: silent });
  else {
    await cloud.turn('panel', { id: silent, state: 'silent' });
    earlier = await changeUser(walk);
    ledger.wish(...earlier);
  }
  await wait(chance() * 5000);
  const wishes = await changeUser({ ...walk, ids: [id] }, earlier);
  ledger.wish(...wishes);
  await wait(PATIENCE);
  for (const wish of wishes) ledger.expectNow(wish);
  await walk.wait();
  if (!isOneOrder) await cloud.turn('panel', { id: silent, state: 'online' });
  await openSystem(id, customer);
  forgetUser(); // the next step may be somebody else's
}
