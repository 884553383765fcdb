import type { MasterIdentifier } from '@/common/api/dealers';
import { makePrimary, settle } from '@/common/customers/dealer-secure-ids';
import type { DealerService } from '@/common/customers/dealer-service';
import { beside } from '@/common/forms/keep-record';
import { copy } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';

/** The secure ids, with which a central station sees the video of an alarm without signing in. */
export function useSecureIds(dealer: DealerService) {
  const ids = (): MasterIdentifier[] => {
    dealer.master_identifiers ??= [];
    return dealer.master_identifiers;
  };
  /** The ids as they were before video verification was switched off. */
  let before: readonly MasterIdentifier[] = [];
  /** The id that the user wants as the primary one. While it is inactive, another one takes its place. */
  let wanted: MasterIdentifier | undefined;
  /** The first id, as it was made when the dealer chose to use ids. */
  let made: MasterIdentifier | undefined;

  /** The cloud adds the missing fields. */
  function newId(): MasterIdentifier {
    const { length } = ids();
    const name = `${dealer.name ?? ''} Secure ID ${length + 1}`;
    return { dealer_id: dealer.id, name, active: true, primary: !length } as MasterIdentifier;
  }

  return {
    generateId: () => void ids().push(newId()),
    /** For the form, so that they also return after a new sign-in. */
    before: beside(
      () => before,
      (kept) => {
        before = kept;
      },
    ),
    /** To be called after the main switch was changed. Off deactivates all ids; on restores each of them as it was. */
    makeActive(): void {
      if (dealer.video_verification) {
        for (const [index, one] of ids().entries()) {
          const { active, primary } = before[index] ?? one;
          Object.assign(one, { active, primary });
        }
        settle(ids());
        return;
      }
      before = copy(ids());
      for (const one of ids()) Object.assign(one, { active: false, primary: false });
    },
    /** To use ids, the dealer needs one. If the choice is put back, the id that was made for it is gone again. */
    changeVideoVerificationStrategy(): void {
      if (dealer.video_verification_strategy === 'master_identifier') {
        if (ids().length) return;
        made = newId();
        ids().push(copy(made));
      } else if (ids().length === 1 && saysSame(ids()[0], made)) ids().pop();
    },
    activeCheckboxClicked(): void {
      if (!wanted || !ids().includes(wanted)) wanted = ids().find(({ primary }) => primary);
      if (wanted?.active) makePrimary(ids(), wanted);
      settle(ids());
    },
    updatePrimary(chosen: MasterIdentifier): void {
      wanted = chosen;
      makePrimary(ids(), chosen);
    },
  };
}
