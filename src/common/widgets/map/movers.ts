import L from 'leaflet';
import type { Spot } from './clusters';

/** Something on a map whose marker stays the same while it moves. */
export interface Mover extends Spot {
  readonly id: number | string;
  readonly name: string;
  /** The path of its sign. */
  readonly sign: string;
  /** Of a person: the sign stands there until the picture has come, or without one. */
  readonly picture?: string | null;
}

/** Over the places and under the bubbles, people over their traces. */
const LEVELS = { traces: '610', people: '620' };
/** Over others on its spot. */
const ABOVE = 1000;

function iconOf({ sign, picture }: Mover): L.DivIcon {
  const html = document.createElement('span');
  html.innerHTML = `<svg viewBox="0 0 24 24"><path d="${sign}"/></svg>`;
  if (picture === undefined) return L.divIcon({ html, className: 'pin', iconSize: [48, 48], iconAnchor: [24, 44] });
  if (picture) {
    const image = new Image();
    image.onload = () => html.replaceChildren(image);
    image.alt = '';
    image.src = picture;
  }
  return L.divIcon({ html, className: 'person', iconSize: [50, 60], iconAnchor: [25, 60] });
}

const at = ({ latitude, longitude }: Spot) => L.latLng(latitude, longitude);

/** A layer for the few things that move while somebody watches, with one bubble for all. */
export function drawMovers(map: L.Map, bubble: HTMLElement, choose: (id?: Mover['id']) => void) {
  for (const [pane, level] of Object.entries(LEVELS)) map.createPane(pane).style.zIndex = level;
  const markers = new Map<Mover['id'], L.Marker>();
  let chosen: L.Marker | undefined;
  const popup = L.popup({ autoPan: false, closeOnClick: false, offset: [0, -40], maxWidth: 320 }).setContent(bubble);
  popup.on('remove', () => choose(undefined));
  map.on('click', () => popup.remove());

  function markerOf(mover: Mover): L.Marker {
    const { id, name, picture } = mover;
    const pane: keyof typeof LEVELS = picture === undefined ? 'traces' : 'people';
    return L.marker(at(mover), { icon: iconOf(mover), title: name, alt: name, pane, riseOnHover: true })
      .on('click', () => choose(id))
      .on('keypress', ({ originalEvent }) => originalEvent.key === 'Enter' && choose(id))
      .addTo(map);
  }

  /** Shows these, and the bubble over one of them. */
  return function draw(movers: readonly Mover[], open?: Mover['id']): void {
    const ids = new Set(movers.map(({ id }) => id));
    for (const [id, marker] of markers) {
      if (ids.has(id)) continue;
      marker.remove();
      markers.delete(id);
    }
    for (const mover of movers) {
      const marker = markers.get(mover.id);
      if (!marker) markers.set(mover.id, markerOf(mover));
      else if (!marker.getLatLng().equals(at(mover))) marker.setLatLng(at(mover));
    }
    const marker = open === undefined ? undefined : markers.get(open);
    if (marker) popup.setLatLng(marker.getLatLng());
    if (marker === chosen) return;
    if (!marker) popup.remove(); // while it is known whose it was
    chosen?.setZIndexOffset(0).getElement()?.classList.remove('here');
    chosen = marker;
    if (!marker) return;
    marker.setZIndexOffset(ABOVE).getElement()!.classList.add('here');
    popup.openOn(map).update();
  };
}
