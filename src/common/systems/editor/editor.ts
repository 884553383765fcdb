import { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { type AutoProgWatch, autoProgWatch } from './auto-prog-status';

interface CurrentSystem {
  /** The very record that is current, not a copy. */
  controlSystem: controlSystemModel;
  readonly panel: LoadedPanel;
  /** As it was when the screen opened. */
  readonly pristineControlSystem: controlSystemModel;
  readonly dealerService: DealerService;
  /** Takes the system that is current now. */
  setControlSystem(): void;
}

/**
 * What the screens of one control system work with, on both front ends. Each subject is a module of its own: a function
 * that is given the editor and returns what it adds. By the editor it reaches the members of all others.
 */
export interface ControlSystemEditor extends CurrentSystem, AutoProgWatch {}

function currentSystem(): CurrentSystem {
  const controlSystem = ControlSystemsService.currentControlSystem;
  return {
    controlSystem,
    get panel() {
      return this.controlSystem.panel!;
    },
    pristineControlSystem: copy(controlSystem),
    dealerService: new DealerService({ dealer_id: UserService.dealer_id ?? undefined }),
    setControlSystem() {
      this.controlSystem = ControlSystemsService.currentControlSystem;
    },
  };
}

/** The route has loaded the system before. */
export function useControlSystemEditor(): ControlSystemEditor {
  const editor = reactive(currentSystem()) as ControlSystemEditor;
  Object.assign(editor, autoProgWatch(editor));

  const { id } = editor.panel;
  PanelProgrammingService.panel_id = id;
  if (id) editor.checkAutoProgStatus().catch((end) => log.debug('Auto programming is not complete', end));
  return editor;
}
