import { del, get, type Open, post, put, resource } from './resource';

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

export const DealerDefaultsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newDefault: get({ id: 'new' }),
    indexDefaults: get<Open[]>(undefined, { list: true }),
    showDefault: get(),
    createDefault: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    updateDefault: put({ dealer_id: '@dealer_id', resource: '@resource' }),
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
    newProgTpl: get({ id: 'new' }),
    createProgTpl: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    getProgTpls: get<Open[]>(undefined, { list: true }),
    updateProgTpl: put<Open[]>({ dealer_id: '@dealer_id', resource: '@resource' }, { list: true }),
    destroyProgTpl: del(),
  },
});
