/*
 * Replaces a door or an output by a new one with the same number, sends it, and checks which
 * warning about the customer's app appears. Deleting comes first, since the number has to be free
 * for the new item.
 */
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { findItem } from '../compare';
import { programmingCloud } from '../testing';

test.each([
  [
    'a door that the app could open',
    5001,
    'device_informations',
    '02',
    { tipe: '1' },
    ["The customer's app controls Device 02 VAULT,"],
  ],
  ['a door that it could not open', 5001, 'device_informations', '04', { tipe: '1' }, []],
  [
    'an output that it could switch',
    5013,
    'output_informations',
    '001',
    {},
    ["The customer's app controls Output 001 VAULT,"],
  ],
] as const)(
  "who gives a new thing the number of %s is told what the customer's app can do with it",
  async (...[, id, concept, number, fields, told]) => {
    const { loadPanel } = await programmingCloud();
    vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
    const panel = await loadPanel(id);
    await vi.waitFor(() => expect(panel.isBusy()).toBe(false)); // doors are read twice
    await panel.deleteItem(concept, findItem(panel[concept], 'number', number)!, false);
    Object.assign(await panel.newItem(concept, false, false), { number, name: 'VAULT', ...fields });
    await panel.sendProgramming(concept, false, false, number);
    // The split keeps the comma with the first piece, so just the part naming the item is
    // compared. An empty list also demands that no other alert was raised.
    expect(alerts.map(({ text }) => text?.split(/(?<=,) /)[0])).toEqual(told);
  },
);
