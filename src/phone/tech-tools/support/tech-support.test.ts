/*
 * Checks that the guides follow the model's name for a ZNLtouch and the hardware model otherwise,
 * and that a model without guides gives undefined.
 */
import { expect, test } from 'vitest';
import { guidesOf } from './tech-support';

test.each([
  [
    { hardware_model: 'ZNLP', hardware_model_name: 'ZNLtouch' },
    'znltouch-installation.pdf',
    'znltouch-programming.pdf',
  ],
  [{ hardware_model: 'ZNLP', hardware_model_name: null }, 'znlp.pdf', 'znlp.pdf'],
  [{ hardware_model: 'ZQ520', hardware_model_name: null }, undefined, undefined],
] as const)('the guides of %o', (panel, install, program) => {
  const guides = guidesOf(panel);
  // Compares file names alone, so the base address may change.
  expect([guides?.install, guides?.program].map((address) => address?.split('/').at(-1))).toEqual([install, program]);
});
