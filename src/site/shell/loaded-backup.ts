import { date } from '@/common/filters/dates';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { computed } from 'vue';

/** The date of the backup that is open in place of the panel's programming. */
export const loadedBackup = computed(() => {
  const { data } = PanelProgArchiveService.cache.backup;
  return data ? date(data.CreatedUtc, 'short') : undefined;
});
