import { createOnce } from '@/common/api/create-once';
import { send } from '@/common/api/http';
import type { ReportBody, ReportColumn, ReportFormat, ReportRecord } from '@/common/api/custom-reports';
import type { Id, Page } from '@/common/api/odata';
import { CustomReportsAPI, DealerODataAPI } from '@/common/api/reporting';
import { saveEdits } from '@/common/api/save-edits';
import { isZNLPlus, isZNLTouch } from '@/common/config/panel-models';
import { capitalize } from '@/common/filters/text';
import { followChoice } from '@/common/lib/follow-choice';
import { updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy, isBlank } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { closeCron, type MeridianTime, openCron } from '@/common/widgets/cron';
import { openFilters, type ReportConfig, reportQuery } from './custom-report-query';
import { OdataPageService } from './odata-page-service';

/** The content of a report without a query of its own. `ondemand`: only made for downloads, and not by a schedule. */
export interface CustomRequest {
  type?: 'business_analytics';
  ondemand?: boolean;
}
type Fields = Omit<ReportRecord, 'EmailList' | 'ConfigData' | 'CustomRequest'> & {
  EmailList: string[] | string;
  ConfigData: ReportConfig | string;
  CustomRequest: CustomRequest | string;
  MeridianTimeDisplay: MeridianTime;
};

const MONTHLY = '0 0 * 1 * ? *';

const opened = <T extends object>(held: T | string | undefined): T =>
  ((typeof held === 'string' ? JSON.parse(held) : held) ?? {}) as T;
const fieldsOf = <T extends object>(record: T) => copy({ ...record } as Omit<T, 'isNew' | 'isAnalytics' | 'type'>);

const SAME = ['ReportName', 'CronExpression', 'TimeZone', 'EmailList', 'ConfigData', 'CustomRequest'] as const;

/** Finds a saved report of the user with the same content. */
async function storedAs(body: ReportBody): Promise<ReportRecord | undefined> {
  const whose = { dealer_id: body.DealerId, user_id: UserService.user!.id };
  const all = await CustomReportsAPI.getAllReportsForUser(whose);
  return all.find((stored) => SAME.every((field) => stored[field] === body[field]));
}

interface Trouble {
  panel_id: number;
  panel_hardware_model: string | null;
  /** Added from the panel, as events don't distinguish a ZNLtouch from a ZNLplus. */
  panel_hardware_model_name?: string | null;
}
async function nameEditions(troubles: readonly Trouble[], dealer_id: Id): Promise<void> {
  const ofPlus = troubles.filter(({ panel_hardware_model }) => isZNLPlus(panel_hardware_model));
  if (!ofPlus.length) return;
  const wanted = { $select: 'id,hardware_model_name', $filter: "hardware_model eq 'ZNLP'" };
  const panels = await OdataPageService.getAllPages(DealerODataAPI.getPanels({ dealer_id, ...wanted }));
  const editions = new Map(panels.map(({ id, hardware_model_name }) => [id, hardware_model_name]));
  for (const trouble of ofPlus) trouble.panel_hardware_model_name = editions.get(trouble.panel_id);
}

/** The list of addresses. In the record they are separated by blanks. */
const addressesIn = (list: Fields['EmailList'] = []): string[] =>
  typeof list === 'string' ? list.split(' ').filter(Boolean) : list;

/** Changes the filters that depend on a choice. */
function follow(report: CustomReport, choice: 'report_type' | 'days_ago', sets: ReportConfig): void {
  const stored = lastRead(report)?.ConfigData;
  const isStored = report.ConfigData[choice] === stored?.[choice];
  followChoice(report.ConfigData, { stored, isStored, sets });
}

/** A report for editing. Its JSON texts are parsed, and the hour of its schedule is separate, on a 12-hour clock. */
export class CustomReport {
  Id?: number;
  UserId?: number;
  declare DealerId: number;
  ReportName = '';
  /** The cron text for the field, without the hour. The stored text includes the hour. */
  CronExpression = '';
  CronDescription = '';
  Format: ReportFormat = 'Pdf';
  Enabled = true;
  EmailList: string[] = [];
  TimeZone = 'Central Standard Time';
  Custom = false;
  CustomRequest: CustomRequest = {};
  ConfigData: ReportConfig = {};
  HeaderMap: ReportColumn[] = [];
  OdataQuery = '';
  MeridianTimeDisplay: MeridianTime;

  /** Creates a report from the cloud's record or from another report, or a new one. */
  constructor(data: Partial<Fields> & Pick<Fields, 'DealerId'>) {
    const { EmailList, ConfigData, CustomRequest, MeridianTimeDisplay: time, ...fields } = fieldsOf(data);
    Object.assign(this, Object.fromEntries(Object.entries(fields).filter(([, value]) => !isBlank(value))));
    this.EmailList = addressesIn(EmailList);
    this.CustomRequest = opened(CustomRequest);
    this.ConfigData = { ...(!this.Custom && { days_ago: '7', ...openFilters() }), ...opened(ConfigData) };
    if (this.isNew) {
      // Only a new report gets a default schedule and the user as recipient. A saved one without them is meant to have
      // none.
      this.CronExpression ||= MONTHLY;
      if (!this.EmailList.length) this.EmailList = addressesIn(UserService.email);
    }
    if (isZNLTouch(this.ConfigData.hardware_model))
      Object.assign(this.ConfigData, { hardware_model: 'ZNLP', hardware_model_name: 'ZNLtouch' });
    const schedule = openCron(this.CronExpression);
    this.MeridianTimeDisplay = time ?? schedule.time;
    if (!time) this.CronExpression = schedule.cron;
    noteRead(this);
  }

  /** True until the report was saved. */
  get isNew(): boolean {
    return !this.Id;
  }
  /** Whether the report contains business figures and not a list. */
  get isAnalytics(): boolean {
    return this.Custom && this.CustomRequest.type === 'business_analytics';
  }

  /** The kind of report, in words. */
  get type(): string {
    return capitalize(this.ConfigData.report_type?.replaceAll('_', ' '));
  }

  /** Resets the filters. To be called when another kind of report was chosen. */
  setDefaults(): void {
    follow(this, 'report_type', openFilters());
  }
  /** To be called when another date range was chosen. */
  resetStartDate(): void {
    follow(this, 'days_ago', { start_date: null });
  }

  /** The query to the reporting service, and the columns. */
  question() {
    return reportQuery(this.ConfigData, this.DealerId);
  }

  /** Runs the report and returns all rows. */
  async getData(): Promise<object[]> {
    const question = this.question();
    if (!question) throw new Error('Nothing says what this report is about');
    const rows = await OdataPageService.getAllPages(send<Page<object>>({ url: question.OdataQuery }));
    if (this.ConfigData.report_type === 'troubles')
      await nameEditions(rows as Trouble[], this.DealerId).catch(log.debug);
    return rows;
  }

  /** The body of a save. */
  toJson(): ReportBody {
    const { EmailList, ConfigData, CustomRequest, MeridianTimeDisplay: time, ...fields } = fieldsOf(this);
    return {
      ...fields,
      ...this.question(),
      CronExpression: fields.CronExpression && closeCron(fields.CronExpression, time),
      EmailList: EmailList.join(' '),
      ConfigData: JSON.stringify(ConfigData),
      CustomRequest: JSON.stringify(CustomRequest),
    };
  }

  /** Saves the report, and keeps text typed meanwhile. */
  async save(): Promise<void> {
    if (!this.isNew) {
      await this.updateReport();
      return;
    }
    const sent = fieldsOf(this);
    const made = new CustomReport(await this.createReport());
    updateFrom<object>(this, fieldsOf(made), sent);
    noteRead(this, made);
  }
  /** Avoids creating the report twice, as it would then be mailed twice. */
  createReport(): Promise<ReportRecord | CustomReport> {
    return createOnce<ReportBody, ReportRecord, ReportRecord | CustomReport>(this, this.toJson(), {
      like: ['report', this.DealerId, this.ReportName],
      create: (body) => CustomReportsAPI.createReport(body),
      find: storedAs,
      update: (stored) => {
        this.Id = stored.Id;
        noteRead(this, new CustomReport(stored));
        return this.updateReport();
      },
    });
  }
  /** Keeps a colleague's changes. */
  updateReport(): Promise<CustomReport> {
    const report_id = this.Id;
    return saveEdits<CustomReport, CustomReport>(`report ${report_id}`, this, {
      read: async () => new CustomReport(await CustomReportsAPI.showReport({ report_id })),
      // The stored query may come from an older version of the program.
      finish: (next) => Object.assign(next, reportQuery(next.ConfigData, next.DealerId)),
      write: async (next) => {
        await CustomReportsAPI.updateReport(new CustomReport(next).toJson(), { report_id });
      },
    });
  }

  async delete(): Promise<void> {
    await CustomReportsAPI.deleteReport({ report_id: this.Id });
  }
  /** Makes the cloud create and mail the report now. */
  runReport() {
    return CustomReportsAPI.runReport({ report_id: this.Id });
  }
}
