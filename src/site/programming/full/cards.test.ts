/*
 * Checks which lists cardsOf puts on one card. Each case builds a panel whose definition has the
 * same four lists and compares the cards, written as concepts joined by a plus sign. The firmware
 * versions 182 and 183 lie on both sides of the limit for joining card formats to devices.
 */
import { toDefinition } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import { expect, test } from 'vitest';
import { cardsOf } from './cards';

const LISTS = ['device_informations', 'card_formats', 'system_area_information', 'area_informations'];

function panelOf(model: string, version: number, family: string): Panel {
  // The place in LISTS becomes the ORDER, so the cards are expected in that order.
  const CONCEPTS = Object.fromEntries(
    LISTS.map((key, ORDER) => [key, { DISPLAY: { FULL: 'Y', ORDER, NAME: key, isArray: true } }]),
  );
  const definition = toDefinition({ panel_def: { CONCEPTS }, hardwareProperties: { Family: family } });
  return new Panel(null, model, version, undefined, definition);
}

test.each([
  ['ZQ580', 183, 'ZQ580', ['device_informations+card_formats', 'system_area_information+area_informations']],
  ['ZQ580', 182, 'ZQ580', ['device_informations', 'card_formats', 'system_area_information+area_informations']],
  ['ZN40', 212, 'ZN20', LISTS],
])('%s with firmware %i', (model, version, family, expected) => {
  const cards = cardsOf(panelOf(model, version, family)).map(({ concepts }) => concepts.join('+'));
  // Whether this card is added depends on the hardware family, not on the joining tested here.
  expect(cards.filter((card) => card !== 'feature_keys')).toEqual(expected);
});
