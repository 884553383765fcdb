import type { ReportRecord } from '@/common/api/custom-reports';
import type { Id } from '@/common/api/odata';
import { CustomReportsAPI } from '@/common/api/reporting';
import { CustomReport } from './custom-report';

const all = async (records: Promise<ReportRecord[]>) => (await records).map((record) => new CustomReport(record));
const one = async (record: Promise<ReportRecord>) => new CustomReport(await record);

/** The saved reports of a dealer's people: their own lists, and schedules for the business figures. */
export const CustomReportsService = {
  /** A new report with the cloud's default values. It is not saved yet. */
  newReport: async (DealerId: number) => new CustomReport({ ...(await CustomReportsAPI.newReport()), DealerId }),
  getAllReportsForDealer: (dealer_id: Id) => all(CustomReportsAPI.getAllReportsForDealer({ dealer_id })),
  getAllReportsForCustomer: (dealer_id: Id, customer_id: Id) =>
    all(CustomReportsAPI.getAllReportsForCustomer({ dealer_id, customer_id })),
  getAllReportsForUser: (dealer_id: Id, user_id: Id) =>
    all(CustomReportsAPI.getAllReportsForUser({ dealer_id, user_id })),
  getReport: (report_id: Id) => one(CustomReportsAPI.showReport({ report_id })),
  deleteReport: (report_id: Id) => CustomReportsAPI.deleteReport({ report_id }),
};
