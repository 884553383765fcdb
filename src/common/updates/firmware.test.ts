/*
 * Checks which offer updateFor picks for an installed build, and how both are written as text. The
 * offers are built from short names and sorted by newestFirst, since updateFor takes the first
 * match. The last test changes the time zone of the process, which is put back after each test.
 */
import type { PanelFirmware } from '@/common/api/updates';
import { afterEach, expect, test } from 'vitest';
import { firmwareText, installedText, newestFirst, updateFor } from './firmware';

const home = process.env.TZ;
afterEach(() => {
  // Assigning undefined would store the text "undefined" as the zone, so an unset variable must be
  // deleted.
  if (home === undefined) delete process.env.TZ;
  else process.env.TZ = home;
});

/** "214A 2022-08-22" */
function build(name: string): PanelFirmware {
  const [, version, version_modifier, day] = /^(\d+)(\w?) (.+)$/.exec(name)!;
  const code_date = `${day}T00:00:00Z`;
  return { id: 1, model: 'ZQ580', version: Number(version), version_modifier, code_date, release_notes_url: null };
}
const panel = (software_version: string, software_date: string | null, software_version_modifier: string | null) => ({
  software_version,
  software_date,
  software_version_modifier,
});

// In the second row 712 is sorted first, but it is at least 600 and the installed 212 is not, so
// 214 is the first match.
test.each([
  ['the newest of its line', panel('212', '10-04-21', null), '212 2021-10-04, 213 2022-01-01, 214 2022-06-13', 214],
  ['not that of other countries', panel('212', '10-04-21', ' '), '712 2021-10-04, 214 2022-06-13', 214],
  ['nor that of another letter', panel('214', '06-13-22', null), '214A 2022-08-22, 712 2021-10-04', undefined],
  ['its own letter', panel('213', '01-01-22', 'A'), '215 2023-01-01, 214A 2022-08-22', 214],
  ['nothing older', panel('712', '10-04-21', null), '702 2021-03-08, 214 2022-06-13', undefined],
])('a panel is offered %s', (_, installed, names, version) => {
  const offers = names.split(', ').map(build).toSorted(newestFirst);
  expect(updateFor(installed, offers)?.version).toBe(version);
});

test.each(['Pacific/Auckland', 'UTC', 'America/Los_Angeles'])('builds of one version are told by day in %s', (zone) => {
  process.env.TZ = zone;
  const installed = panel('182', '05-08-18', null);
  // Both versions are 182, so the day decides. Midnight UTC on 2018-05-08 is still May 7 in Los
  // Angeles, yet it must count as the 8th.
  const offer = (day: string) => updateFor(installed, [build(`182 ${day}`)]);
  expect([offer('2018-05-08'), offer('2018-05-09')]).toEqual([undefined, build('182 2018-05-09')]);
  expect([installedText(installed), firmwareText(build('214A 2022-08-22'))]).toEqual([
    '182 (05/08/18)',
    '214A (08/22/22)',
  ]);
});
