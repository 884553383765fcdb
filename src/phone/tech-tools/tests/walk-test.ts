import { PANEL_TEST_TYPES, WALK_TEST_TYPE } from '@/common/config/panel-tests';
import type { TestedZone } from '@/common/panel-tests/panel-test';
import { log } from '@/common/lib/log';
import { readAgain } from '@/common/programming/read';
import { useCurrentState } from '@/common/router/router';
import { computed, reactive, ref, watch } from 'vue';
import { useProgramming } from '../../programming/use-programming';
import { useTest } from './use-test';

/**
 * The walk test: which zones have reported. The standard test includes all zones, the wireless test only wireless ones.
 */
export function useWalkTest() {
  const isWireless = useCurrentState().value.params.walk_test_type === WALK_TEST_TYPE.WIRELESS;
  const kind = isWireless ? WALK_TEST_TYPE.WIRELESS : WALK_TEST_TYPE.STANDARD;
  const { panel } = useProgramming({
    needs: 'zone_tests',
    loading: 'Loading Sensors...',
    failed: 'Failed to load sensor information.',
  });
  const run = useTest(isWireless ? PANEL_TEST_TYPES.WIRELESS_TEST : PANEL_TEST_TYPES.SENSOR_TEST, {
    start: (test) => test.startWalkTest(kind, true),
    starting: 'Starting test...',
    notStarted: 'Error starting test.',
    end: (test) => test.endTest(kind, kind),
    ending: 'Ending test...',
    cancel: (test) => test.cancelTest(kind, kind),
  });

  // The panel tests what it has now. A colleague may have changed that since the list was read.
  watch(
    () => run.isRunning,
    (isRunning) => {
      if (isRunning && panel.value) readAgain(panel.value, 'zone_informations').catch(log.debug);
    },
  );

  const isLoaded = ref(false);
  watch(
    // A long list must be complete, else the zones that are still being read would count as deleted.
    () => (panel.value?.rest.zone_informations ? undefined : panel.value?.pristine.zone_informations),
    (zones) => {
      if (!zones) return;
      run.test.takeZones(zones);
      isLoaded.value = true;
    },
    { immediate: true },
  );

  const missing = computed(() => run.test.zones.filter(({ checkedIn }) => !checkedIn));
  const onlyMissing = ref(false);
  const shown = computed((): readonly TestedZone[] => (onlyMissing.value ? missing.value : run.test.zones));
  return reactive({ run, isWireless, isLoaded, missing, onlyMissing, shown });
}
