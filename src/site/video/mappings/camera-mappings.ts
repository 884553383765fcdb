import type { Id } from '@/common/api/odata';
import { editedRecord } from '@/common/api/keep-edits';
import { saveEdits, showDeletedByOthers } from '@/common/api/save-edits';
import type { VideoChannel, ZoneMapping } from '@/common/api/video';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { copy, same } from '@/common/lib/model';
import { forSearch } from '@/common/lib/search-text';
import { type Edits, noteRead } from '@/common/lib/record-edits';
import { newsAmong } from '@/common/programming/identity/tell';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { isSameCamera } from '@/common/video/devices/video-channel';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { ZoneCameraMappingsService } from '@/common/video/devices/zone-camera-mappings-service';
import { computed, reactive, ref, shallowRef, toRaw } from 'vue';

export interface ZoneCameras {
  readonly number: number;
  readonly name: string;
  /** The ids of the cameras that show the zone, in the order that the user has chosen. */
  channels: number[];
}
interface Mappings {
  readonly zones: readonly ZoneCameras[];
}

interface Zone extends Item {
  number: number | string;
  name: string;
  tipe: string;
}
export const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** The types of zones that no camera can show. */
const WITHOUT_CAMERAS = new Set(['A1', 'A2', '--']);

async function readZones(panel_id: number): Promise<Zone[]> {
  const key = PanelProgrammingService.getSessionKey();
  const { zone_informations } = await PanelProgrammingService.get('zone_informations', { panel_id, key });
  return (zone_informations as Zone[]).filter(({ tipe }) => !WITHOUT_CAMERAS.has(tipe));
}

/** Without the cameras behind a converter, which can't be assigned to zones. */
async function readCameras(control_system_id: Id): Promise<Partial<VideoChannel>[]> {
  const { cameras, nvrs } = await VideoDeviceService.getVideoDevices(control_system_id);
  return [...cameras, ...nvrs].flatMap(({ channels }) => channels);
}

/** For each changed zone: first the removed cameras, then all that it has now. The cloud keeps those that it knows. */
function changesOf(next: readonly ZoneCameras[], now: readonly ZoneCameras[]): ZoneMapping[] {
  const changed = next
    .map((row, place) => ({ ...row, before: now[place].channels }))
    .filter(({ channels, before }) => !same(channels, before));
  const removed = changed.flatMap(({ number, channels, before }) =>
    before
      .filter((id) => !channels.includes(id))
      .map((id) => ({ video_channel_id: id, zone_record_number: number, _destroy: true })),
  );
  const assigned = changed.flatMap(({ number, channels }) =>
    channels.map((id) => ({ video_channel_id: id, zone_record_number: number })),
  );
  return [...removed, ...assigned];
}

/** Assigns cameras to the zones of the current system's panel. `leave` leads back to the system. */
export function useCameraMappings(form: Form, leave: () => Promise<void>) {
  const { id, panel } = ControlSystemsService.currentControlSystem;
  const panelId = panel!.id!;
  /** The cameras to choose from. Those that are offline are missing. */
  const offered = shallowRef<readonly Partial<VideoChannel>[]>([]);
  /** The zones as the user saw them when they chose cameras. */
  let seen: readonly Item[] = [];
  /** The cameras' names, by channel. */
  const cameras = computed(() => new Map(offered.value.map(({ id: channel, name = '' }) => [channel!, name])));

  const nameOf = (channel: number) => cameras.value.get(channel) ?? 'Unavailable Camera';

  function incomingMapping(zones: readonly Zone[], mappings: readonly ZoneMapping[]): Mappings {
    const byZone = new Map<number, number[]>(zones.map(({ number }) => [Number(number), []]));
    for (const { zone_record_number, video_channel_id } of mappings)
      byZone.get(Number(zone_record_number))?.push(video_channel_id);
    return {
      zones: zones.map(({ number, name }): ZoneCameras => {
        const channels = byZone.get(Number(number))!;
        channels.sort((a, b) => compare(nameOf(a), nameOf(b)));
        return { number: Number(number), name, channels };
      }),
    };
  }

  const reading = useReading(
    'zones',
    async () => {
      const [zones, channels, mappings] = await Promise.all([
        readZones(panelId),
        readCameras(id!),
        ZoneCameraMappingsService.getMappings(panelId),
      ]);
      offered.value = channels.filter(({ online }) => online !== false);
      seen = zones;
      const record = reactive(incomingMapping(zones, mappings));
      noteRead(record);
      return record;
    },
    { failed: 'Error Retrieving Zones and Cameras' },
  );
  const mappedZonesToCameras = computed((): readonly ZoneCameras[] => reading.value?.zones ?? []);

  const search = ref('');
  /**
   * Searches the cameras as they were when the search began, so that no zone disappears while its cameras are chosen.
   */
  const found = computed(() => {
    const text = forSearch(search.value);
    if (!text) return mappedZonesToCameras.value;
    return mappedZonesToCameras.value.filter((row) => {
      const { name, number, channels } = toRaw(row);
      return [name, String(number), ...channels.map(nameOf)].some((shown) => forSearch(shown).includes(text));
    });
  });

  /** Throws once if a colleague has put another zone in the place of one whose cameras were changed here. */
  function checkZones(record: Mappings, merged: Mappings, now: Mappings, zones: readonly Zone[]): void {
    const changed = new Set(changesOf(merged.zones, now.zones).map((change) => change.zone_record_number));
    const meant = seen.filter(({ number }) => changed.has(Number(number)));
    const news = newsAmong('zone_informations', meant, seen, zones);
    if (!news.length) return;
    seen = zones;
    Object.assign(record, copy(merged));
    noteRead(record, now);
    throw refusal(`${news.join(', ')}. Check your changes, and save again if they are still right.`);
  }

  /** If a colleague has deleted a camera meanwhile, the others are saved all the same. */
  async function write(): Promise<void> {
    const record = reading.value!;
    const assigned = new Set(record.zones.flatMap(({ channels }) => channels));
    let deleted: number[] = [];
    let zonesNow: readonly Zone[] = [];
    await saveEdits(`cameras of panel ${panelId}`, record, {
      async read() {
        const [zones, there, mappings] = await Promise.all([
          readZones(panelId),
          readCameras(id!),
          ZoneCameraMappingsService.getMappings(panelId),
        ]);
        zonesNow = zones;
        deleted = offered.value
          .filter((camera) => assigned.has(camera.id!) && !there.some((one) => isSameCamera(one, camera)))
          .map((camera) => camera.id!);
        return incomingMapping(zones, mappings);
      },
      finish(merged, now) {
        checkZones(record, merged, now, zonesNow);
        // A colleague may have put another camera in the same place, and assigned it already.
        const zones = merged.zones.map((row, place) => {
          const isThere = (camera: number) => !deleted.includes(camera) || now.zones[place].channels.includes(camera);
          return { ...row, channels: row.channels.filter(isThere) };
        });
        return { zones };
      },
      async write({ zones }, now) {
        await ZoneCameraMappingsService.updateMappings(panelId, changesOf(zones, now.zones));
      },
    });
    showDeletedByOthers(deleted.map(nameOf), 'The rest was saved.');
  }

  keepRecord(form, () => {
    if (!reading.value) return undefined;
    const edited = editedRecord(reading.value);
    /** Edits come back after a new sign-in. Their zones may have been replaced since. */
    function put(edits: unknown): void {
      seen = ((edits as Edits<Mappings>).before as Mappings).zones.map((zone) => ({ ...zone }));
      edited.put(edits);
    }
    return { ...edited, put };
  });
  const editor = useEditor(form, {
    mayEdit: UserService.canEditVideoDevice(),
    write,
    name: () => 'Cameras and zones',
    failed: 'Error Assigning Zones to Cameras',
    saved: () => 'Zones and Cameras Assigned',
    leave,
  });

  return reactive({ ...editor, reading, cameras, mappedZonesToCameras, search, found, nameOf });
}
