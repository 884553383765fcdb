import type { PanelSim } from '@/common/api/systems';

/** How the card numbers of each network begin. */
export const FIRST_NUMBER = { V: '8914800000000000', A: '8901000000000000', F: '8901100000000000' };

/** The SIM that a panel got at its making: its numbers follow from the panel's. */
export function simOf(panelId: number, network: keyof typeof FIRST_NUMBER): { iccid: string; msisdn: string } {
  const digits = String(panelId);
  const iccid = FIRST_NUMBER[network].slice(0, 20 - digits.length) + digits;
  return { iccid, msisdn: `3${digits.slice(0, 2)}555${digits.slice(2).padStart(4, '01')}` };
}

/** Whose network a SIM is in; its card number tells. */
export function carrierOf(sim: PanelSim | null | undefined): string | null {
  if (!sim?.iccid) return null;
  return sim.iccid.startsWith('891480') ? 'Verizon' : 'AT&T';
}
