import type { CommType } from '@/common/api/systems';
import type { ProgrammingTemplate } from '@/common/api/templates';
import { isActive, type SimState } from '@/common/sims/system-sim';
import type { LoadedPanel } from '../control-system-model';

/** The next step after a template was chosen. 'Send Default:Activation' means one after the other. */
export type DefaultStep = 'Send Default' | 'Send Default:Activation' | 'Activation' | 'Back' | '';
/** The next step for the panel's SIM. */
export type ActivationStep = 'Get Status' | 'Activate' | 'Send Default' | 'Ok';

/** The conditions in order. The first one that is met decides. */
const FACTS = ['activeWithPlans', 'active', 'ratePlan', 'otherwise'] as const;
type Steps = { readonly [Fact in (typeof FACTS)[number]]?: DefaultStep } & { readonly otherwise: DefaultStep };

/** The steps by the panel's kind of connection, and by the one that the template is for. */
const STEPS: Readonly<Record<CommType, { readonly cellular: Steps; readonly other: Steps }>> = {
  persistent: {
    cellular: { activeWithPlans: 'Send Default', otherwise: 'Send Default:Activation' },
    other: { ratePlan: 'Send Default:Activation', otherwise: 'Send Default' },
  },
  persistent_w_cell_backup: {
    cellular: { active: 'Send Default', otherwise: 'Activation' },
    other: { active: 'Send Default', ratePlan: 'Activation', otherwise: 'Send Default:Activation' },
  },
  cell: {
    cellular: { active: 'Send Default', otherwise: 'Activation' },
    other: { active: 'Send Default', ratePlan: 'Activation', otherwise: 'Back' },
  },
  network: {
    cellular: { active: 'Send Default', otherwise: 'Activation' },
    other: { ratePlan: 'Send Default:Activation', otherwise: 'Send Default' },
  },
};
const KINDS: Readonly<Record<string, 'cellular' | 'other'>> = {
  CELL: 'cellular',
  NET: 'other',
  WIFI: 'other',
  CID: 'other',
  DD: 'other',
};

const TO_ACTIVATE = ['new', 'inactive', 'inactive-pending'];

/** Finds the steps before and after a panel is programmed from a template. */
export const ProgramDefaultWorkflowService = {
  whereToNextDefault(
    { receiver_communication, rate_plan, text_plan }: ProgrammingTemplate,
    { comm_type }: Pick<LoadedPanel, 'comm_type'>,
    { status_type }: Pick<SimState, 'status_type'>,
  ): DefaultStep {
    const kind = KINDS[receiver_communication];
    if (!comm_type || !kind) return '';
    const steps = STEPS[comm_type][kind];
    const active = isActive(status_type);
    const holds = {
      activeWithPlans: active && rate_plan && text_plan,
      active,
      ratePlan: rate_plan,
      otherwise: true,
    };
    return steps[FACTS.find((fact) => fact in steps && holds[fact])!]!;
  },

  whereToNextActivation({ status_type }: Pick<SimState, 'status_type'>, defaultSent: boolean): ActivationStep {
    if (isActive(status_type)) return defaultSent ? 'Ok' : 'Send Default';
    return TO_ACTIVATE.includes(status_type) ? 'Activate' : 'Get Status';
  },
};
