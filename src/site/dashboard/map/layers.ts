/*
 * Lists the weather and carrier layers that can cover the map, and gives the tile address of the
 * chosen one. `Weather` is derived from its list, so a new weather layer needs only an entry
 * there.
 */
import { PROPS } from '@/common/config/props';
import { type Carrier, coverageTiles } from '@/common/systems/coverage-tiles';

export const WEATHER = [
  { value: 'radar', label: 'Radar' },
  { value: 'lightning-strikes', label: 'Lightning' },
  { value: 'stormreports', label: 'Storm Reports' },
  { value: 'stormcells', label: 'Storm Cells' },
] as const;
export type Weather = (typeof WEATHER)[number]['value'];

export const CARRIERS = [
  { value: 'verizon', label: 'Verizon LTE' },
  { value: 'att', label: 'AT&T LTE' },
] as const satisfies { value: Carrier; label: string }[];

/** What covers the map: a weather layer, the coverage of one carrier, or nothing. */
export type Layer = Weather | Carrier | 'clear';

export function tilesOf(layer: Layer): string | undefined {
  if (layer === 'clear') return undefined;
  if (layer === 'verizon' || layer === 'att') return coverageTiles(layer);
  const opacity = layer === 'radar' ? 50 : 100;
  // The braces without a dollar sign stay in the text as placeholders for the tile: radar gives
  // "radar:50/{z}/{x}/{y}".
  return `${PROPS.weatherTilesUrl}/${layer}:${opacity}/{z}/{x}/{y}/current.png`;
}
