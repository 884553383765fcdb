import type { ConceptKey } from '@/common/config/panel-concepts';
import { pad } from '@/common/lib/numbers';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import type { ProgrammedConcept } from '../../panels/definitions';
import type { Item } from '../../panels/memory';
import { type Panel, panelOf } from '../../panels/panels';
import { type PanelState, setState, stateOf, type System, systems } from '../systems/systems';

/** The items of a concept in the cloud's copy of a panel's programming. */
export const programmed = (world: World, panelId: number, concept: ConceptKey): Item[] =>
  panelOf(world, panelId)?.items(concept) ?? [];

/** Called when the state of a panel has changed. If it is online again, it gets what was saved meanwhile. */
export function stateChanged(world: World, system: System, before: PanelState): void {
  const now = stateOf(system);
  if (before === 'online' && (now === 'offline' || now === 'silent'))
    system.panels[0].last_hold_at = new Date(world.clock.now()).toISOString();
  if (before === 'offline' && now === 'online') panelOf(world, system.id)?.takeSaved();
}

/** Programs a panel as somebody at its keypad would, so the cloud doesn't learn of it. */
function programAtPanel({ own }: Panel, memory: unknown): void {
  for (const [name, items] of Object.entries(memory as Record<ProgrammedConcept, Record<string, Item>>)) {
    const concept = own.concept(name as ProgrammedConcept);
    if (!concept) throw refuse(422, { memory: [`has no ${name} to change`] });
    if (!concept.list) own.put(name as ProgrammedConcept, items);
    else
      for (const [number, fields] of Object.entries(items)) {
        const written = pad(Number(number), concept.fields.number.DISPLAY.ZEROPAD ?? 0);
        own.put(name as ProgrammedConcept, { ...fields, number: written });
      }
  }
}

const STATES = ['online', 'silent', 'offline', 'new', 'pre-programmed'] as const satisfies PanelState[];

switches.panel = makeSwitch(
  'Sets the state of a panel, and changes its programming as at the keypad: {concept: {number: fields}}.',
  { id: 'number', state: STATES, memory: 'json' },
  (world, { id, state, memory }) => {
    const system = world.of(systems).get(id);
    if (!system) throw refuse(404, 'There is no such panel.');
    const before = stateOf(system);
    if (state) setState(world, system, state);
    const panel = panelOf(world, system.id);
    if (panel && memory) programAtPanel(panel, memory);
    stateChanged(world, system, before);
  },
);
