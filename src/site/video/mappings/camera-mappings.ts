import type { ZoneMapping } from '@/common/api/video';
import { lastRun } from '@/common/lib/last-run';
import { copy, same } from '@/common/lib/model';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved } from '@/common/ui/leaving';
import { VideoDeviceService } from '@/common/video/devices/video-device-service';
import { ZoneCameraMappingsService } from '@/common/video/devices/zone-camera-mappings-service';
import { computed, reactive, ref, shallowRef } from 'vue';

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
async function readCameras(): Promise<Map<number, string>> {
  const { cameras, nvrs } = await VideoDeviceService.getVideoDevices();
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

/** Which cameras show the zones of the current system's panel. `leave` leads back to it. */
export function useCameraMappings(leave: () => Promise<void>) {
  const panelId = ControlSystemsService.currentControlSystem.panel!.id!;
  const state = ref<'busy' | 'failed' | 'ready'>('busy');
  const cameras = shallowRef<ReadonlyMap<number, string>>(new Map());
  const mappedZonesToCameras = shallowRef<readonly ZoneCameras[]>([]);
  let pristine: readonly ZoneCameras[] = [];
  const begin = lastRun();

  const nameOf = (id: number) => cameras.value.get(id) ?? 'Unavailable Camera';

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

  async function load(): Promise<void> {
    const isLate = begin();
    state.value = 'busy';
    try {
      const [zones, choices, mappings] = await Promise.all([
        readZones(panelId),
        readCameras(),
        ZoneCameraMappingsService.getMappings(panelId),
      ]);
      if (isLate()) return;
      cameras.value = choices;
      mappedZonesToCameras.value = incomingMapping(zones, mappings);
      pristine = copy(mappedZonesToCameras.value);
      state.value = 'ready';
    } catch (json) {
      if (isLate()) return;
      state.value = 'failed';
      alerts.push({ type: 'error', text: 'Error Retrieving Zones and Cameras', json });
    }
  }
  void load();

  const search = ref('');
  const found = computed(() => {
    const text = search.value.toLowerCase();
    if (!text) return mappedZonesToCameras.value;
    return mappedZonesToCameras.value.filter(({ name, number, channels }) =>
      [name, String(number), ...channels.map(nameOf)].some((shown) => shown.toLowerCase().includes(text)),
    );
  });

  let isGivenUp = false;
  const isSaving = ref(false);
  const isEdited = () => !isGivenUp && !same(mappedZonesToCameras.value, pristine);
  guardUnsaved({
    isUnsaved: isEdited,
    keep: { name: () => 'mappings', take: () => [] },
    isSaving: () => isSaving.value,
  });
  function cancel(): Promise<void> {
    isGivenUp = true;
    return leave();
  }

  /** Who has gone elsewhere meanwhile, or goes on choosing, stays there. */
  async function updateCameraMappings(): Promise<void> {
    const isLate = begin();
    const sent = copy(mappedZonesToCameras.value);
    isSaving.value = true;
    try {
      await ZoneCameraMappingsService.updateMappings(panelId, changesOf(sent, pristine));
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error Assigning Zones to Cameras', json });
      return;
    } finally {
      isSaving.value = false;
    }
    pristine = sent;
    if (!isLate() && same(mappedZonesToCameras.value, sent)) await leave();
    alerts.push({ type: 'success', text: 'Zones and Cameras Assigned' });
  }

  return reactive({
    state,
    isSaving,
    cameras,
    mappedZonesToCameras,
    search,
    found,
    nameOf,
    load,
    cancel,
    updateCameraMappings,
  });
}
