import type { Id } from '@/common/api/odata';
import type { ZoneMapping } from '@/common/api/video';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { copy, same } from '@/common/lib/model';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { typedBefore } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { ZoneCameraMappingsService } from '@/common/video/devices/zone-camera-mappings-service';
import { computed, reactive, ref, shallowRef, toRaw } from 'vue';

export interface ZoneCameras {
  readonly number: number;
  readonly name: string;
  /** The channels that show it, in the order in which the user has put them. */
  channels: number[];
}

interface Zone {
  number: number | string;
  name: string;
  tipe: string;
}
export const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** No camera can show these. */
const WITHOUT_CAMERAS = new Set(['A1', 'A2', '--']);

async function readZones(panel_id: number): Promise<Zone[]> {
  const key = PanelProgrammingService.getSessionKey();
  const { zone_informations } = await PanelProgrammingService.get('zone_informations', { panel_id, key });
  return (zone_informations as Zone[]).filter(({ tipe }) => !WITHOUT_CAMERAS.has(tipe));
}

/** By channel, as they are offered: one that is offline or behind a converter is not. */
async function readCameras(control_system_id: Id): Promise<Map<number, string>> {
  const { cameras, nvrs } = await VideoDeviceService.getVideoDevices(control_system_id);
  const channels = [...cameras, ...nvrs].flatMap((device) => device.channels).filter(({ online }) => online !== false);
  return new Map(channels.map(({ id, name = '' }) => [id!, name]));
}

/** What is gone since the last save, then all that is there: the cloud keeps what it has. */
function changesOf(rows: readonly ZoneCameras[], before: readonly ZoneCameras[]): ZoneMapping[] {
  const mapping =
    ({ number }: ZoneCameras) =>
    (id: number) => ({ video_channel_id: id, zone_record_number: number });
  const removed = before.flatMap((row, place) =>
    row.channels
      .filter((id) => !rows[place].channels.includes(id))
      .map((id) => ({ ...mapping(row)(id), _destroy: true })),
  );
  return [...removed, ...rows.flatMap((row) => row.channels.map(mapping(row)))];
}

/** What is chosen waits under this name while a session ends. */
const CHOSEN = 'cameras of zones';

/** Which cameras show the zones of the current system's panel. `leave` leads back to it. */
export function useCameraMappings(form: Form, leave: () => Promise<void>) {
  const { id, panel } = ControlSystemsService.currentControlSystem;
  const panelId = panel!.id!;
  const cameras = shallowRef<ReadonlyMap<number, string>>(new Map());
  let pristine: readonly ZoneCameras[] = [];

  const nameOf = (channel: number) => cameras.value.get(channel) ?? 'Unavailable Camera';

  function incomingMapping(zones: readonly Zone[], mappings: readonly ZoneMapping[]): ZoneCameras[] {
    const byZone = new Map<number, number[]>(zones.map(({ number }) => [Number(number), []]));
    for (const { zone_record_number, video_channel_id } of mappings)
      byZone.get(Number(zone_record_number))?.push(video_channel_id);
    return zones.map(({ number, name }) => {
      const channels = byZone.get(Number(number))!;
      channels.sort((a, b) => compare(nameOf(a), nameOf(b)));
      return reactive({ number: Number(number), name, channels });
    });
  }

  const reading = useReading(
    'zones',
    async () => {
      const [zones, choices, mappings] = await Promise.all([
        readZones(panelId),
        readCameras(id!),
        ZoneCameraMappingsService.getMappings(panelId),
      ]);
      cameras.value = choices;
      const rows = incomingMapping(zones, mappings);
      pristine = copy(rows);
      for (const { number, channels } of typedBefore<ZoneCameras>(CHOSEN))
        Object.assign(rows.find((row) => row.number === number) ?? {}, { channels });
      return rows;
    },
    { failed: 'Error Retrieving Zones and Cameras' },
  );
  const mappedZonesToCameras = computed((): readonly ZoneCameras[] => reading.value ?? []);

  const search = ref('');
  /** By its cameras as they were when the search began: no zone goes while its cameras are chosen. */
  const found = computed(() => {
    const text = search.value.toLowerCase();
    if (!text) return mappedZonesToCameras.value;
    return mappedZonesToCameras.value.filter((row) => {
      const { name, number, channels } = toRaw(row);
      return [name, String(number), ...channels.map(nameOf)].some((shown) => shown.toLowerCase().includes(text));
    });
  });

  const changed = () => mappedZonesToCameras.value.filter((row, place) => !same(row, pristine[place]));
  const editor = useEditor(form, {
    mayEdit: UserService.canEditVideoDevice(),
    async write() {
      const rows = mappedZonesToCameras.value;
      await ZoneCameraMappingsService.updateMappings(panelId, changesOf(rows, pristine));
      pristine = copy(rows);
    },
    name: () => 'Cameras and zones',
    failed: 'Error Assigning Zones to Cameras',
    saved: () => 'Zones and Cameras Assigned',
    leave,
    guard: {
      isUnsaved: () => changed().length > 0,
      keep: { name: () => CHOSEN, take: () => copy(changed()) },
    },
    discard() {
      for (const [place, row] of mappedZonesToCameras.value.entries()) row.channels = copy(pristine[place].channels);
    },
  });

  return reactive({ ...editor, reading, cameras, mappedZonesToCameras, search, found, nameOf });
}
