import { type Id, idText, utc } from '@/common/api/odata';
import type { AuditRow } from '@/common/api/report-rows';
import { AuditAPI, DealerODataAPI } from '@/common/api/reporting';
import { auditHiddenAccountEmail } from '@/common/config/workflow';
import { allPages, type List } from '@/common/reports/dealer-lists';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { UserService } from '@/common/session/user-service';
import { describe, detailsOf } from './descriptor';

/** A change as the tables show it. It contains only the fields that its list asks for. */
export interface AuditLog extends AuditRow {
  readonly descriptor: string;
}

const DESCRIPTION_FIELDS = 'api,api_id,concept,concept_id,event_type,action,concept_item_name';
const SYSTEM_FIELDS = 'event_at,user_id,first_name,last_name,email,accessible_type,event_data';
const USER_FIELDS = 'event_at,customer_id,customer_name,control_system,control_system_name,event_data';
const DEALER_FIELDS =
  'event_at,user_id,first_name,last_name,email,customer_id,customer_name,control_system,control_system_name,accessible_type,role,event_data';

/** Counts calendar days, so that the hour stays the same if the clocks are changed in between. */
function since(days: number): string {
  const from = new Date();
  from.setDate(from.getDate() - days);
  return `event_at gt ${utc(from)}`;
}

/** Sign-ins, messages of panels and reads are no changes. */
const isNoise = ({ api, concept, action }: AuditRow) =>
  api === 'authenticate' || concept === 'send_telvor_message' || action === 'refresh';

function isMeantForUser(row: AuditRow): boolean {
  if (isNoise(row)) return false;
  const isStaff = UserService.isSupervisorAccessible();
  if (row.event_type === 'CACHE_SYNC') {
    const { Successful } = detailsOf(row);
    if (Successful === undefined || (!Successful && !isStaff)) return false;
  }
  if (isStaff) return true;
  return UserService.isDealerAccessible() && (!auditHiddenAccountEmail || row.email !== auditHiddenAccountEmail);
}

const prepare = (rows: readonly AuditRow[]): AuditLog[] =>
  rows.filter(isMeantForUser).map((row) => Object.assign(row, { descriptor: describe(row) }));

async function getLogs(fields: string, whose: string, showAll: boolean): Promise<AuditLog[]> {
  const $filter = showAll ? whose : `${whose} and ${since(30)}`;
  return prepare(
    await OdataPageService.getAllPages(AuditAPI.getLogs({ $select: `${fields},${DESCRIPTION_FIELDS}`, $filter })),
  );
}

/** Without a number of days, reads everything. */
const ofDealer = (list: List<AuditRow>) => async (dealerId: Id, days?: number | null) => {
  const $filter = days ? since(days) : undefined;
  return prepare(await allPages(list, dealerId, { $select: `${DEALER_FIELDS},${DESCRIPTION_FIELDS}`, $filter }));
};

/** Who changed what: the changes that the signed-in user may see, each with a text that describes it. */
export const AuditService = {
  getSystemLogs: (controlSystemId: Id, showAll = false) =>
    getLogs(SYSTEM_FIELDS, `control_system eq ${idText(controlSystemId)}`, showAll),
  getPersonnelLogs: (userId: Id, showAll = false) => getLogs(USER_FIELDS, `user_id eq ${idText(userId)}`, showAll),

  getAllDealerLogs: ofDealer(DealerODataAPI.getAuditLogs),
  getDealerAppUserLogs: ofDealer(DealerODataAPI.getAuditLogsOfAppUsers),
  getDealerPersonnelLogs: ofDealer(DealerODataAPI.getAuditLogsOfPersonnel),
  getDealerSystemsLogs: ofDealer(DealerODataAPI.getAuditLogsOfSystems),
};
