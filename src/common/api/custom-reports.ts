export type ReportFormat = 'Pdf' | 'Html' | 'Xlsx';

export type ReportColumnType =
  | 'hardware_model'
  | 'comm_type'
  | 'boolean'
  | 'string_titlecase'
  /** A moment, by the clock of whoever reads it. */
  | 'datetime_tz_12'
  /** What the panel's own clock showed. */
  | 'datetime_raw_12';

export interface ReportColumn {
  name: string;
  /** A path into the row, such as "panels[0].comm_type". */
  field: string;
  type?: ReportColumnType;
  /** Only shown when the user asks for it. */
  visible?: boolean;
}

/** A report as it is kept: what it tells, when it is made, and who gets it by mail. */
export interface ReportRecord {
  Id: number;
  /** The login that it belongs to: the cloud knows who made it. */
  UserId: number;
  DealerId: number;
  ReportName: string;
  /** Seconds to day of the week, Sunday is 1, and perhaps a year. Empty: it is only made when somebody asks. */
  CronExpression: string;
  /** The same in words, by the cloud. */
  CronDescription: string;
  Format: ReportFormat;
  /** Whether its schedule is on. */
  Enabled: boolean;
  /** With a blank between the addresses. */
  EmailList: string;
  /** By its name in the cloud's list of time zones. */
  TimeZone: string;
  /** Whether `CustomRequest` says what it tells, not `OdataQuery`. */
  Custom: boolean;
  /** JSON. */
  CustomRequest: string;
  /** JSON: what the query was made from. */
  ConfigData: string;
  HeaderMap: ReportColumn[];
  /** The whole address of a question to the reporting service. */
  OdataQuery: string;
}
export type ReportBody = Omit<ReportRecord, 'Id' | 'UserId' | 'CronDescription'> & Partial<ReportRecord>;

/** How far the latest run is. */
export interface ReportRun {
  SchedulerJobs: { Id: number; JobStatus: string }[];
}
