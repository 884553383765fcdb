import { wordsFor } from './words-for';

const FAMILIES = {
  ZQ120: 'ZQ520',
  ZQ520: 'ZQ520',
  ZQ180: 'ZQ580',
  ZQ380: 'ZQ580',
  ZQ580: 'ZQ580',
  ZN20: 'ZN20',
  ZN40: 'ZN20',
  ZNLP: 'ZN20',
  ZNL: 'ZN20',
  SkyvaneV: 'ZN20',
  NetvaneV: 'ZN20',
  Twinvane: 'ZN20',
  MicroSkyvane: 'ZN20',
  NetvaneQ: 'ZN20',
  ZP70D: 'ZP70',
  'Video Only': 'Video Only',
};

/** The family whose programming a model shares; the empty text for a model of none. */
export const getHardwareFamilyFromHardwareModel = (model: string | null | undefined): string =>
  wordsFor(FAMILIES, model, '');
