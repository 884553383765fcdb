import type { ConceptKey } from '@/common/config/panel-concepts';
import type { ModelOf } from '@/common/config/panel-models';
import { del, get, type UntypedRecord, post, put, resource } from './resource';
import type { ServicesManager } from './systems';

/** An order to the cloud to program a panel with a template. */
export interface AutoProgrammingOrder {
  Active: boolean;
  DealerId: number;
  ItemType: 'panel';
  SerialNumber: string | null;
  HardwareModel: string | null;
  CommunicationType: string | null;
  PanelId: number | null;
  /** Whether the panel comes from the dealer's stock, or is programmed as soon as it connects. */
  OrderType: 'INV' | 'AUTO';
  Status: 'new';
  TemplateName?: string;
}

export interface AutoProgrammingStatus {
  Status: 'new' | 'scheduled' | 'running' | 'retry' | 'complete' | 'fail';
  /** The time of the next attempt, or of the last one. */
  NextAttempt: string;
  /** The group of jobs. Aborting it cancels the order. */
  SchedulerJobGroupId: number | null;
}

export type TemplateModel = ModelOf<'ZN'> | 'ZQ580' | 'SKYVANE';

/** A template: values with which the cloud programs a panel. Orders refer to it by its name. */
interface Template {
  /** Unique only among templates of the same kind. */
  Id: number;
  name: string;
  hardware_model: TemplateModel;
  /** 0 if the template is for all customers of the dealer. */
  customer_id: number;
  customer_name: string;
  receiver_communication: 'CELL' | 'NET' | 'WIFI' | 'CID' | 'DD';
  rate_plan: string | null;
}
/** For small panels: the values of the fields that the template sets. The others are null. */
export interface FieldTemplate extends Template {
  text_plan: string | null;
  communication: Record<string, string | null>;
  remote_options: { crypt_key: string | null };
  system_options: Record<string, string | null>;
  system_reports: Record<string, string | null>;
}
/** For large panels and communicators: parts of the programming. */
export interface PanelImageTemplate extends Template {
  dealer_id: number;
  /** `TemplateData` as JSON text. */
  template_data: string;
  text_plan?: string | null;
}
export type ProgrammingTemplate = FieldTemplate | PanelImageTemplate;

type Section = { readonly [Concept in ConceptKey]?: UntypedRecord | null };
type Included = Readonly<Record<string, boolean>>;
/** Parts of a panel's programming: its records by section and concept. */
export interface PanelImage extends Record<
  'RemoteOptions' | 'SystemOptions' | 'SystemReports' | 'StatusList' | 'BellOptions' | 'OutputOptions' | 'LockoutCode',
  Section
> {
  /** For panels with paths: one entry for each path, empty if the template doesn't change it. */
  Communications: Section | { communication_path?: UntypedRecord }[];
  /** Null if the template was made in an editor. */
  panel_id: number | null;
  panel_model: string;
  panel_version: string;
  concepts: string[];
  panel_hardware_class?: string;
}
/** The content of a template, and the fields of it that are set. */
export interface TemplateData extends PanelImage {
  enabled: {
    Panel: { [Concept in Exclude<ConceptKey, 'communication_paths'>]?: Included } & {
      /** By the number of the path. */
      communication_paths?: Readonly<Record<string, Included>>;
    };
  };
}
/** A change for many panels, the `GroupData` of its jobs. Every field in it is written. */
export interface MassChange extends PanelImage {
  reason?: string;
}

/** The services of the end-user app for a new system. Contains only those that the dealer has set. */
export type ServicesDefaults = Partial<ServicesManager> & { dealer_id: number };
/** The permissions of a new user of the end-user app. */
export interface AppUserDefaults {
  id: number;
  dealer_id: number;
  email_clips: boolean;
  reports_enabled: boolean;
}

/** The dealer's defaults by kind: many templates, and one record of each other kind. */
export interface DealerDefaults {
  zn_defaults: FieldTemplate;
  programmingTemplates: PanelImageTemplate;
  services_defaults: ServicesDefaults;
  app_user_defaults: AppUserDefaults;
}

type AnyDefault = DealerDefaults[keyof DealerDefaults];

/** `resource` is one of the kinds. The address of an update contains no id. */
export const DealerDefaultsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newDefault: get<AnyDefault>({ id: 'new' }),
    indexDefaults: get<FieldTemplate[]>(undefined, { list: true }),
    showDefault: get<AnyDefault>(),
    createDefault: post<AnyDefault, Partial<AnyDefault>>({ dealer_id: '@dealer_id', resource: '@resource' }),
    updateDefault: put<AnyDefault, Partial<AnyDefault>>({ dealer_id: '@dealer_id', resource: '@resource' }),
    destroyDefault: del(['dealer_id', 'resource']),
    newZQDefaultTpl: get({ id: 'new' }),
    createZQDefaultTpl: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    getZQDefaultsTpl: get<UntypedRecord[]>(undefined, { list: true }),
    updateZQDefaultTpl: put<UntypedRecord[]>({ dealer_id: '@dealer_id', resource: '@resource' }, { list: true }),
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
