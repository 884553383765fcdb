import type { PanelSim } from '@/common/api/systems';

/** The first digits of the SIM numbers in each network. */
export const FIRST_NUMBER = { V: '8914800000000000', A: '8901000000000000', F: '8901100000000000' };

/** The SIM with which a panel was made. Its numbers follow from the panel's id. */
export function simOf(panelId: number, network: keyof typeof FIRST_NUMBER): { iccid: string; msisdn: string } {
  const digits = String(panelId);
  const iccid = FIRST_NUMBER[network].slice(0, 20 - digits.length) + digits;
  return { iccid, msisdn: `3${digits.slice(0, 2)}555${digits.slice(2).padStart(4, '01')}` };
}

/** The carrier of a SIM, which its number reveals. */
export function carrierOf(sim: PanelSim | null | undefined): string | null {
  if (!sim?.iccid) return null;
  return sim.iccid.startsWith('891480') ? 'Verizon' : 'AT&T';
}
