import { lastRead } from '@/common/lib/record-edits';
import { type CustomRole, WEEKDAY_SWITCHES, type WeekdaySwitch } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { WHOLE_DAY } from '@/common/session/role-forms';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref } from 'vue';
import { isEveryDay } from './role-fields';

/** The days and hours during which a custom role is valid, as its form edits them. */
export function useCustomRoles(role: CustomRole) {
  const hoursNow = () => ({ start_time: role.start_time, end_time: role.end_time });
  /** The hours that return when "All Day" is switched off. It may have been switched on before a new sign-in. */
  const limited = [role, lastRead(role)].find((one) => one?.all_day === false);
  let hours = { start_time: limited?.start_time ?? '', end_time: limited?.end_time ?? '' };
  const everyDay = ref(isEveryDay(role));

  const setDays = (days: readonly WeekdaySwitch[]) => {
    for (const day of WEEKDAY_SWITCHES) role[day] = days.includes(day);
  };

  const timeZones = useReading('time zones', () => CustomRolesService.getTimeZones(role.dealer_id), {
    failed: 'Unable to get time zones',
  });

  return reactive({
    timeZones: computed(() => (timeZones.value ?? []).map(({ name }) => ({ value: name, label: name }))),
    allDay: computed({
      get: () => role.all_day,
      set: (isOn) => {
        if (isOn && !role.all_day) hours = hoursNow();
        Object.assign(role, { all_day: isOn }, isOn ? WHOLE_DAY : hours);
      },
    }),
    everyDay: computed({
      get: () => everyDay.value,
      set: (isOn) => {
        everyDay.value = isOn;
        setDays(isOn ? WEEKDAY_SWITCHES : []);
      },
    }),
    days: computed({ get: () => WEEKDAY_SWITCHES.filter((day) => role[day]), set: setDays }),
  });
}
