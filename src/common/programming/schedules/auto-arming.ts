import type { Panel } from '../panel';
import type { Item } from '../types';

export type Automatic = 'auto_arm' | 'auto_disrm';

/** The number of nested areas for each arming mode: perimeter, interior, bedrooms. */
const NESTED: Readonly<Record<string, number>> = { A: 2, H: 3 };

/**
 * Sets whether schedules arm or disarm an area. If areas are nested, disarming one also disarms those inside, and
 * arming one also arms those around it.
 */
export function setAutomatic(panel: Panel, area: Item, field: Automatic, isOn: boolean): void {
  const set = (one: Item) => {
    one[field] = isOn ? 'Y' : 'N';
    panel.touch('area_informations', one.number);
  };
  set(area);
  const nested = NESTED[String(panel.system_options?.arm_mode)] ?? 0;
  const changed = Number(area.number);
  if (changed > nested) return;
  const goesInward = isOn === (field === 'auto_disrm');
  for (const other of panel.area_informations ?? []) {
    const number = Number(other.number);
    if (number <= nested && (goesInward ? number > changed : number < changed)) set(other);
  }
}
