import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { computed, type InjectionKey, inject, provide, reactive, ref, watch } from 'vue';
import { useIsWide, useLayout } from './layout';
import { type Door, type Entry, type Group, type GroupName, type Link, MENU, visible } from './menu';

type Sidebar = ReturnType<typeof createSidebar>;
const SIDEBAR: InjectionKey<Sidebar> = Symbol('sidebar');

function createSidebar() {
  const states = useStates();
  const state = useCurrentState();
  const layout = useLayout();
  const isWide = useIsWide();
  const isMini = computed(() => isWide.value && layout.value.isCollapsed);

  /** At most one group is open: the system's, until the user opens another. */
  const open = ref<GroupName | undefined>('programming');
  watch(isMini, () => {
    open.value = 'programming';
  });

  const entries = computed<Entry[]>(() => visible(MENU));

  const isHere = (entry: Link | Door): boolean => {
    if (!('to' in entry)) return false;
    const { name } = state.value;
    if (states.rowOf(name)?.under === entry.to) return true;
    return entry.exact ? name === entry.to : states.isWithin(entry.to);
  };

  return reactive({
    isWide,
    isMini,
    entries,
    /** What the quick search looks for. It stays while the menu does. */
    search: { category: '', value: '' },
    isOpen: (name: GroupName) => open.value === name,
    collapseOtherMenuItems(name: GroupName) {
      open.value = open.value === name ? undefined : name;
    },
    isHere,
    holdsHere: (group: Group) => visible(group.entries).some(isHere),
    /** It stands there without action until the work on the panel is done. */
    isWaiting: (entry: Link | Door): boolean => 'to' in entry && entry.waits === true && UserService.isBusy,
    /** Its screen is there already, and loading it again would tell nothing new. */
    isDone: (entry: Link | Door): boolean => 'to' in entry && entry.once === true && states.isWithin(entry.to),
    /** On a small screen the menu makes way for what was chosen. */
    close() {
      layout.value.isToggled = false;
    },
  });
}

/** The menu of the frame. */
export function useSidebar(): Sidebar {
  const sidebar = createSidebar();
  provide(SIDEBAR, sidebar);
  return sidebar;
}

/** For the parts of the menu. */
export function useOuterSidebar(): Sidebar {
  const sidebar = inject(SIDEBAR);
  if (!sidebar) throw new Error('This stands in the menu');
  return sidebar;
}
