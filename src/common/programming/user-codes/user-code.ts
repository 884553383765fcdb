import { reactive } from 'vue';
import type { Open } from '@/common/api/resource';
import { isSmallPanel } from '@/common/config/panel-models';
import { faceField } from '@/common/lib/face-time';
import { copy, sameId } from '@/common/lib/model';
import { numberRangeToCSV } from '@/common/lib/slots';

/** A profile or an area that can be ticked: a copy of the panel's own record. */
export interface Choice extends Open {
  readonly number: string;
  selected: boolean;
  /** Of a profile that only the customer's end-user app gives. */
  readonly linked_profile_id?: number | null;
}

/** The fields that hold a user's profiles. */
export const SLOTS = ['profile1', 'profile2', 'profile3', 'profile4'];
export const isTemporary = ({ temp_code }: Open): boolean => temp_code === true || Number(temp_code) === 1;
/** Each area of its own: "1-3" becomes "1,2,3". */
export function listAreas(user: Open): void {
  if (typeof user.areas === 'string') user.areas = numberRangeToCSV(user.areas).join(',');
}
const tickedOf = (choices: readonly Choice[]) => choices.filter((choice) => choice.selected);

/**
 * A user code while its editor is open. `choices` are the panel's areas for the ZN20 family, else its profiles. The
 * record stays the panel's own, so that the panel sends what was edited; what only the editor needs lies beside it.
 */
export function UserCode(item: Open, family: string, choices: readonly Open[]) {
  const record = reactive(item);
  const hasAreas = isSmallPanel({ hardware_family: family });
  if (hasAreas) record.areas ??= '';
  listAreas(record);

  const held = () => (hasAreas ? String(record.areas).split(',') : SLOTS.map((slot) => record[slot]));
  const isHeld = ({ number }: Open) => held().some((one) => sameId(one, number));
  const ticked = choices.map((choice) => ({ ...(copy(choice) as Choice), selected: isHeld(choice) }));
  const user = reactive({
    isBusy: false,
    family,
    record,
    profiles: hasAreas ? [] : ticked,
    areaList: hasAreas ? ticked : [],
    profileLimit: SLOTS.length,
    /** The first and the last day of a temporary user. */
    start_date: faceField(record, 'start_date'),
    temp_date: faceField(record, 'temp_date'),

    isTempProfileSelected: (): boolean => tickedOf(user.profiles).some(isTemporary),

    /** To be called when the record was changed from elsewhere. */
    preCheck(): void {
      for (const choice of [...user.profiles, ...user.areaList]) choice.selected = isHeld(choice);
    },

    /** Whether a box in this state can't be ticked, because the user has all the profiles that one can have. */
    hasMaxProfiles: (selected?: boolean | null): boolean =>
      selected === false && tickedOf(user.profiles).length === SLOTS.length,

    /** To be called after each change of a profile's box. */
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
    },

    /** To be called after each change of an area's box. */
    selectAreas(): void {
      record.areas = tickedOf(user.areaList)
        .map((area) => area.number)
        .join(',');
    },
  });
  if (user.isTempProfileSelected()) record.temp = '1';
  return user;
}
export type UserCode = ReturnType<typeof UserCode>;
