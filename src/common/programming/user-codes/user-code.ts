import { reactive } from 'vue';
import type { UntypedRecord } from '@/common/api/resource';
import { isSmallPanel } from '@/common/config/panel-models';
import { panelDate } from '@/common/lib/panel-date';
import { copy, same, sameId } from '@/common/lib/model';
import { numberRangeToCSV } from '@/common/lib/slots';
import { findItem } from '../compare';

/** A profile or an area that can be selected. This is a copy of the panel's record. */
export interface Choice extends UntypedRecord {
  readonly number: string;
  selected: boolean;
  /** Set for profiles that only the customer's end-user app can assign. */
  readonly linked_profile_id?: number | null;
}

/** The fields that hold a user's profiles. */
export const SLOTS = ['profile1', 'profile2', 'profile3', 'profile4'];
export const isTemporary = ({ temp_code }: UntypedRecord): boolean => temp_code === true || Number(temp_code) === 1;
/** Lists each area separately: "1-3" becomes "1,2,3". */
export function listAreas(user: UntypedRecord): void {
  if (typeof user.areas === 'string') user.areas = numberRangeToCSV(user.areas).join(',');
}
const tickedOf = (choices: readonly Choice[]) => choices.filter((choice) => choice.selected);

/**
 * The model of a user code for its editor. `choices` are the panel's areas for the ZN20 family, else its profiles, and
 * `now` returns them as they are by now: a colleague may replace one while the editor is open. It changes the panel's own record, so that the panel sends the edits, and keeps data for the editor separately.
 */
export function UserCode(
  item: UntypedRecord,
  family: string,
  choices: readonly UntypedRecord[],
  now: () => readonly UntypedRecord[] | undefined = () => choices,
) {
  const record = reactive(item);
  const hasAreas = isSmallPanel({ hardware_family: family });
  if (hasAreas) record.areas ??= '';
  listAreas(record);

  const memberships = () => (hasAreas ? String(record.areas).split(',') : SLOTS.map((slot) => record[slot]));
  const isHeld = ({ number }: UntypedRecord) => memberships().some((one) => sameId(one, number));
  const ticked = choices.map((choice) => ({
    ...(copy(choice) as Choice),
    get name() {
      return (findItem(now(), 'number', choice.number) ?? choice).name;
    },
    selected: isHeld(choice),
  }));
  const begun = copy(tickedOf(ticked));
  const user = reactive({
    isBusy: false,
    family,
    record,
    profiles: hasAreas ? [] : ticked,
    areaList: hasAreas ? ticked : [],
    profileLimit: SLOTS.length,
    /** First and last day of a temporary user. */
    start_date: panelDate(record, 'start_date'),
    temp_date: panelDate(record, 'temp_date'),

    isTempProfileSelected: (): boolean => tickedOf(user.profiles).some(isTemporary),

    /** Updates the checkboxes. To be called when other code has changed the record. */
    preCheck(): void {
      for (const choice of [...user.profiles, ...user.areaList]) choice.selected = isHeld(choice);
    },

    /** Whether an unchecked profile can't be checked, because the user already has the maximum number of profiles. */
    hasMaxProfiles: (selected?: boolean | null): boolean =>
      selected === false && tickedOf(user.profiles).length === SLOTS.length,

    /** To be called after the checkbox of a profile has changed. */
    selectProfile(): void {
      const chosen = tickedOf(user.profiles);
      if (chosen.length > SLOTS.length) return;
      const { profiles } = user;
      const wasTemporary = profiles.some(
        (one) => isTemporary(one) && SLOTS.some((slot) => sameId(record[slot], one.number)),
      );
      for (const [i, slot] of SLOTS.entries()) record[slot] = chosen[i]?.number ?? '';
      if (user.isTempProfileSelected()) record.temp = '1';
      else if (wasTemporary) record.temp = '0';
      putBack();
    },

    /** To be called after the checkbox of an area has changed. */
    selectAreas(): void {
      record.areas = tickedOf(user.areaList)
        .map((area) => area.number)
        .join(',');
      putBack();
    },
  });
  if (user.isTempProfileSelected()) record.temp = '1';

  const fields = hasAreas ? ['areas'] : ['temp', ...SLOTS];
  const first = Object.fromEntries(fields.map((field) => [field, record[field]]));
  /** With the first choice back, its fields are as the panel has them: in another order, or without leading zeros. */
  function putBack(): void {
    if (same(tickedOf([...user.profiles, ...user.areaList]), begun)) Object.assign(record, first);
  }
  return user;
}
export type UserCode = ReturnType<typeof UserCode>;
