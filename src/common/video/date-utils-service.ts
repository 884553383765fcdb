import { TIME_ZONES_NAMES_MAP } from '@/common/config/time-zones';
import { service } from '@/common/lib/service';
import { CustomRolesService } from '@/common/session/custom-roles-service';

/** The maker's own dealer, whose list of time zones everybody may read. */
const HOUSE = '1';
const UNKNOWN_ZONE = -5;

class DateUtils {
  serverTimeZones: Awaited<ReturnType<typeof CustomRolesService.getTimeZones>> = [];

  async getServerTimeZones() {
    if (!this.serverTimeZones.length) this.serverTimeZones = await CustomRolesService.getTimeZones(HOUSE);
    return this.serverTimeZones;
  }

  /** The difference between a recorder's clock and UTC, in whole hours. */
  async getOffsetForNVRTimezone(recorderZone: string): Promise<number> {
    const name = (TIME_ZONES_NAMES_MAP as Record<string, string>)[recorderZone];
    const zone = (await this.getServerTimeZones()).find((one) => one.name === name);
    return zone ? parseInt(String(zone.current_utc_offset), 10) : UNKNOWN_ZONE;
  }
}

export const DateUtilsService = service(DateUtils);
