export type ReportFormat = 'Pdf' | 'Html' | 'Xlsx';

export type ReportColumnType =
  | 'hardware_model'
  | 'comm_type'
  | 'boolean'
  | 'string_titlecase'
  /** A moment in the reader's time zone. */
  | 'datetime_tz_12'
  /** The time on the panel's own clock. */
  | 'datetime_raw_12';

export interface ReportColumn {
  name: string;
  /** A path into the row, such as "panels[0].comm_type". */
  field: string;
  type?: ReportColumnType;
  /** False: hidden until the user chooses to show the column. */
  visible?: boolean;
}

/** A saved report: its content, its schedule and the people who get it by mail. */
export interface ReportRecord {
  Id: number;
  /** The login that the report belongs to, set by the cloud. */
  UserId: number;
  DealerId: number;
  ReportName: string;
  /** Seconds to day of the week (Sunday is 1), and optionally a year. Empty if the report is only made on demand. */
  CronExpression: string;
  /** The schedule in words, set by the cloud. */
  CronDescription: string;
  Format: ReportFormat;
  /** Whether its schedule is on. */
  Enabled: boolean;
  /** Addresses separated by blanks. */
  EmailList: string;
  /** A name from the cloud's list of time zones. */
  TimeZone: string;
  /** Whether `CustomRequest` defines the content, and not `OdataQuery`. */
  Custom: boolean;
  /** JSON. */
  CustomRequest: string;
  /** JSON: the user's choices from which the query was made. */
  ConfigData: string;
  HeaderMap: ReportColumn[];
  /** The complete address of a query to the reporting service. */
  OdataQuery: string;
}
export type ReportBody = Omit<ReportRecord, 'Id' | 'UserId' | 'CronDescription'> & Partial<ReportRecord>;

/** The status of the latest run. */
export interface ReportRun {
  SchedulerJobs: { Id: number; JobStatus: string }[];
}
