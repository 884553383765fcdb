import type { ConceptKey } from '@/common/config/panel-concepts';
import type { ModelOf } from '@/common/config/panel-models';
import { del, get, type Open, post, put, resource } from './resource';
import type { ServicesManager } from './systems';

/** What has the cloud program a panel from a template. */
export interface AutoProgrammingOrder {
  Active: boolean;
  DealerId: number;
  ItemType: 'panel';
  SerialNumber: string | null;
  HardwareModel: string | null;
  CommunicationType: string | null;
  PanelId: number | null;
  /** From the dealer's stock, or as soon as the panel is there. */
  OrderType: 'INV' | 'AUTO';
  Status: 'new';
  TemplateName?: string;
}

export interface AutoProgrammingStatus {
  Status: 'new' | 'scheduled' | 'running' | 'retry' | 'complete' | 'fail';
  /** Of the next attempt, or of the last one. */
  NextAttempt: string;
  /** Aborting this group cancels the order. */
  SchedulerJobGroupId: number | null;
}

export type TemplateModel = ModelOf<'ZN'> | 'ZQ580' | 'SKYVANE';

/** Values that the cloud programs a panel with. An order names it by its name alone. */
interface Template {
  /** Tells it apart within its kind only. */
  Id: number;
  name: string;
  hardware_model: TemplateModel;
  /** 0: for every customer of the dealer. */
  customer_id: number;
  customer_name: string;
  receiver_communication: 'CELL' | 'NET' | 'WIFI' | 'CID' | 'DD';
  rate_plan: string | null;
}
/** Of a small panel: a value for each field that it sets, null for the others. */
export interface FieldTemplate extends Template {
  text_plan: string | null;
  communication: Record<string, string | null>;
  remote_options: { crypt_key: string | null };
  system_options: Record<string, string | null>;
  system_reports: Record<string, string | null>;
}
/** Of a large panel or a communicator: parts of its programming. */
export interface PanelImageTemplate extends Template {
  dealer_id: number;
  /** `TemplateData` as JSON text. */
  template_data: string;
  text_plan?: string | null;
}
export type ProgrammingTemplate = FieldTemplate | PanelImageTemplate;

type Section = { readonly [Concept in ConceptKey]?: Open | null };
type Included = Readonly<Record<string, boolean>>;
/** Parts of a panel's programming: its records by section and concept. */
export interface PanelImage extends Record<
  'RemoteOptions' | 'SystemOptions' | 'SystemReports' | 'StatusList' | 'BellOptions' | 'OutputOptions' | 'LockoutCode',
  Section
> {
  /** Of a panel with paths: a place for each, empty where the path is left alone. */
  Communications: Section | { communication_path?: Open }[];
  /** Null where it was made in an editor. */
  panel_id: number | null;
  panel_model: string;
  panel_version: string;
  concepts: string[];
  panel_hardware_class?: string;
}
/** What a template holds, and which of its fields count. */
export interface TemplateData extends PanelImage {
  enabled: {
    Panel: { [Concept in Exclude<ConceptKey, 'communication_paths'>]?: Included } & {
      /** By the number of the path. */
      communication_paths?: Readonly<Record<string, Included>>;
    };
  };
}
/** One change for many panels, the `GroupData` of its jobs: all that it holds is written. */
export interface MassChange extends PanelImage {
  reason?: string;
}

/** The services of the end-user app that a new system starts with: only what the dealer has set. */
export type ServicesDefaults = Partial<ServicesManager> & { dealer_id: number };
/** What a new user of the end-user app starts with. */
export interface AppUserDefaults {
  id: number;
  dealer_id: number;
  email_clips: boolean;
  reports_enabled: boolean;
}

/** What a dealer keeps of each kind: many templates, and one record of either other kind. */
export interface DealerDefaults {
  zn_defaults: FieldTemplate;
  programmingTemplates: PanelImageTemplate;
  services_defaults: ServicesDefaults;
  app_user_defaults: AppUserDefaults;
}

type AnyDefault = DealerDefaults[keyof DealerDefaults];

/** `resource` is one of the kinds. A change is sent without an id in its address. */
export const DealerDefaultsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newDefault: get<AnyDefault>({ id: 'new' }),
    indexDefaults: get<FieldTemplate[]>(undefined, { list: true }),
    showDefault: get<AnyDefault>(),
    createDefault: post<AnyDefault, Partial<AnyDefault>>({ dealer_id: '@dealer_id', resource: '@resource' }),
    updateDefault: put<AnyDefault, Partial<AnyDefault>>({ dealer_id: '@dealer_id', resource: '@resource' }),
    destroyDefault: del(),
    newZQDefaultTpl: get({ id: 'new' }),
    createZQDefaultTpl: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    getZQDefaultsTpl: get<Open[]>(undefined, { list: true }),
    updateZQDefaultTpl: put<Open[]>({ dealer_id: '@dealer_id', resource: '@resource' }, { list: true }),
    destroyZQDefaultTpl: del(),
  },
});

export const ProgrammingTemplateAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newProgTpl: get<PanelImageTemplate>({ id: 'new' }),
    createProgTpl: post<PanelImageTemplate, Partial<PanelImageTemplate>>({
      dealer_id: '@dealer_id',
      resource: '@resource',
    }),
    getProgTpls: get<PanelImageTemplate[]>(undefined, { list: true }),
    updateProgTpl: put<PanelImageTemplate[], Partial<PanelImageTemplate>>(
      { dealer_id: '@dealer_id', resource: '@resource' },
      { list: true },
    ),
    destroyProgTpl: del(),
  },
});
