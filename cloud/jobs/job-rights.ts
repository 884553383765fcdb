/*
 * Decides whether a caller may order a job, by looking up the check for its group type and running
 * it for the dealer.
 */
import type { Caller } from '../access/caller';

/** Throws if the caller may not order such jobs for that dealer. By the type of their group, without the command. */
const ORDERING: Readonly<Record<string, (caller: Caller, dealer: number) => unknown>> = {
  // Either of the two view rights is enough, but `canUpdatePanel` is needed in both cases.
  PANEL_UPDATE: (caller, dealer) =>
    caller.must('canUpdatePanel', dealer).mustAny('canViewRemoteUpdate', 'canViewBulkUpdate'),
  NO_OVERWATCH: (caller) => caller.must('canEditProgramming'),
  BATCH_IMPORT: (caller) => caller.must('canEditUserCodes'),
  MASS_PROG: (caller, dealer) =>
    caller.must('canViewMassProgramming', dealer).must('canEditProgramming', dealer).mustWorkFor(dealer),
  CAMPAIGN_EMAILS: (caller, dealer) => caller.must('canViewCustomerCampaignEmailTab', dealer),
  AUTO_PROGRAMMING: (caller) => caller.must('canEditSystems'),
  TEMP_APP_USER: (caller, dealer) => caller.must('canCreateTempDealerCustomerUser', dealer),
  ZQ_SCHEDULE: (caller, dealer) => caller.must('canEditZQSchedules').mustWorkFor(dealer),
  ZN_SCHEDULE: (caller, dealer) => caller.must('canEditZNSchedules').mustWorkFor(dealer),
  ZQ_USER: (caller, dealer) => caller.must('canEditUserCodes').mustWorkFor(dealer),
  ZN_USER: (caller, dealer) => caller.must('canEditUserCodes').mustWorkFor(dealer),
};

export function mustOrder(caller: Caller, groupType: string, dealer: number): void {
  // `ADD_ZQ_USER` and `DELETE_ZQ_USER` both become `ZQ_USER`, while `PANEL_UPDATE` stays whole, as
  // only a command at the start is cut off. A type without an entry fails with a TypeError, so a
  // new group type needs its own check above.
  ORDERING[groupType.replace(/^(ADD|UPDATE|DELETE)_/, '')](caller, dealer);
}
