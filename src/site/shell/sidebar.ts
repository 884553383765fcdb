import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { computed, type InjectionKey, inject, provide, reactive, ref, watch } from 'vue';
import { useIsWide, useLayout } from './layout';
import { type OutsideLink, type Entry, type Group, type GroupName, type Link, MENU, visible } from './menu';

type Sidebar = ReturnType<typeof createSidebar>;
const SIDEBAR: InjectionKey<Sidebar> = Symbol('sidebar');

function createSidebar() {
  const states = useStates();
  const state = useCurrentState();
  const layout = useLayout();
  const isWide = useIsWide();
  const isMini = computed(() => isWide.value && layout.value.isCollapsed);

  /** At most one group is open: that of the system, until the user opens another one. */
  const open = ref<GroupName | undefined>('programming');
  watch(isMini, () => {
    open.value = 'programming';
  });

  const entries = computed<Entry[]>(() => visible(MENU));

  const isHere = (entry: Link | OutsideLink): boolean => {
    if (!('to' in entry)) return false;
    const { name } = state.value;
    if (states.rowOf(name)?.under === entry.to) return true;
    return entry.exact ? name === entry.to : states.isWithin(entry.to);
  };

  return reactive({
    isWide,
    isMini,
    entries,
    /** The text of the quick search. It stays as long as the menu exists. */
    search: { category: '', value: '' },
    isOpen: (name: GroupName) => open.value === name,
    collapseOtherMenuItems(name: GroupName) {
      open.value = open.value === name ? undefined : name;
    },
    isHere,
    holdsHere: (group: Group) => visible(group.entries).some(isHere),
    /** Whether the entry is disabled until the work on the panel has ended. */
    isWaiting: (entry: Link | OutsideLink): boolean => 'to' in entry && entry.waits === true && UserService.isBusy,
    /** Whether a click would only open the screen that is already open. */
    isDone: (entry: Link | OutsideLink): boolean => 'to' in entry && entry.once === true && states.isWithin(entry.to),
    /** Closes the menu on a small screen, after the user has chosen something. */
    close() {
      layout.value.isToggled = false;
    },
  });
}

/** To be called by the frame, once. */
export function useSidebar(): Sidebar {
  const sidebar = createSidebar();
  provide(SIDEBAR, sidebar);
  return sidebar;
}

/** To be called by the parts of the menu. */
export function useOuterSidebar(): Sidebar {
  const sidebar = inject(SIDEBAR);
  if (!sidebar) throw new Error('This stands in the menu');
  return sidebar;
}
