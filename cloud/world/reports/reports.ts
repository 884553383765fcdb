/*
 * Builds the table of saved reports that a world begins with. Each seeded record goes through
 * `report`, which lays the seed over the blank values and derives the description from the
 * schedule. `custom` adds filters and the query made from them, while `figures` makes business
 * health reports from a JSON request instead.
 */
import type { ReportRecord } from '@/common/api/custom-reports';
import { openFilters, type ReportConfig, reportQuery } from '@/common/reports/custom-report-query';
import { Table, type World } from '../../core/world';
import { describe } from './schedule';

type Seed = Pick<ReportRecord, 'Id' | 'UserId' | 'ReportName'> & Partial<ReportRecord>;

const DEALER = 741;
const [ADA, OMAR, OLGA] = [41001, 41002, 41006];
/** A user who has left. No login has this id any more. */
const FORMER_USER = 41099;
const OWNER = 'owner@northstar.example.com';

/** The first values of a report. */
export const blankReport = () => ({
  ReportName: '',
  CronExpression: '',
  CronDescription: '',
  Format: 'Pdf' as const,
  Enabled: true,
  EmailList: '',
  TimeZone: 'Central Standard Time',
  Custom: false,
  CustomRequest: '{}',
  ConfigData: '{}',
  HeaderMap: [],
  OdataQuery: '',
});

/**
 * The description comes after the seed, so it follows the schedule. `??` keeps an empty schedule:
 * report 108002 has '' and gets an empty description, whereas a seed without the field gets the
 * default in both places.
 */
const report = (seed: Seed): ReportRecord => ({
  ...blankReport(),
  DealerId: DEALER,
  CronExpression: '0 0 1 1 * ?',
  ...seed,
  CronDescription: describe(seed.CronExpression ?? '0 0 1 1 * ?'),
});

const custom = (seed: Seed, config: ReportConfig): ReportRecord => {
  // The given filters win over the defaults: App Services has `days_ago` '0' and a start date
  // instead of '7'.
  const whole = { ...openFilters(), days_ago: '7', ...config };
  // The same merged filters make the query and are stored as `ConfigData`, so the two agree.
  // Fields of the query replace those of the same name in the seed.
  return report({ ...seed, ...reportQuery(whole, DEALER, '/cloud/reportsApiUrl'), ConfigData: JSON.stringify(whole) });
};

const figures = (seed: Omit<Seed, 'ReportName'>, more = {}): ReportRecord =>
  report({
    ...seed,
    ReportName: 'Business Health Report',
    Custom: true,
    CustomRequest: JSON.stringify({ type: 'business_analytics', ...more }),
  });

/**
 * Each model gets a disabled report whose id follows from its position here, 108021 to 108030.
 * Inserting one in the middle would shift the ids after it.
 */
const MODELS = 'ZQ580 ZQ380 ZN40 ZN20 ZNLP ZNL SkyvaneV NetvaneV Twinvane NetvaneQ'.split(' ');

function seeds(world: World): ReportRecord[] {
  const { services } = openFilters();
  services.light_control.include = true;
  Object.assign(services.user_code_edit, { include: true, enabled: true });
  return [
    custom(
      {
        Id: 108001,
        UserId: ADA,
        ReportName: 'Monthly Troubles',
        CronExpression: '0 5 12 L * ?',
        EmailList: 'admin@example.com',
      },
      { report_type: 'troubles' },
    ),
    figures({ Id: 108002, UserId: ADA, CronExpression: '' }, { ondemand: true }),
    custom(
      { Id: 108003, UserId: FORMER_USER, ReportName: 'Installs', CronExpression: '0 0 7 * * ?', EmailList: OWNER },
      { report_type: 'installs' },
    ),
    custom(
      {
        Id: 108004,
        UserId: OMAR,
        ReportName: 'New Systems',
        CronExpression: '0 0 8 ? * 2',
        Format: 'Xlsx',
        EmailList: `operator@example.com ${OWNER}`,
        TimeZone: 'Pacific Standard Time',
      },
      { report_type: 'new_systems' },
    ),
    custom(
      { Id: 108005, UserId: OMAR, ReportName: 'App Services', Enabled: false, EmailList: 'operator@example.com' },
      { report_type: 'hearthview_services', services, days_ago: '0', start_date: world.daysAgo(90) },
    ),
    figures({
      Id: 108011,
      UserId: OLGA,
      CronExpression: '0 0 8 ? * 2',
      EmailList: `office@example.com ${OWNER}`,
      TimeZone: 'Pacific Standard Time',
    }),
    ...MODELS.map((model, place) =>
      custom(
        {
          Id: 108021 + place,
          UserId: OMAR,
          ReportName: `New ${model}`,
          Enabled: false,
          EmailList: 'operator@example.com',
        },
        { report_type: 'new_systems', hardware_model: model, hardware_model_name: model },
      ),
    ),
  ];
}

/** The saved reports. Some of them are mailed. */
export const reports = (world: World) => new Table<ReportRecord, 'Id'>(108_001, seeds(world), 'Id');
