/*
 * Runs setZoneTypeDefaults twice on one zone: DY spreads the letters TTAA over the four messages
 * and sets the chime to 0, then AR, which has no entry, leaves all of that as it was.
 */
import { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { expect, test } from 'vitest';
import { setZoneTypeDefaults } from './zone-rules';

test('a zone type sets its messages; types without messages change nothing', () => {
  const panel = new Panel(null, 'ZN40', 212);
  const zone: Item = { tipe: 'DY', chime_snd: '2', do_act_msg: '-' };
  setZoneTypeDefaults(panel, zone);
  const day = { chime_snd: '0', do_act_msg: 'T', ds_act_msg: 'T', ao_act_msg: 'A', as_act_msg: 'A' };
  expect(zone).toEqual({ tipe: 'DY', ...day });
  zone.tipe = 'AR';
  setZoneTypeDefaults(panel, zone);
  expect(zone).toEqual({ tipe: 'AR', ...day });
});
