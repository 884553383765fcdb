import { noServices } from '../../../../cloud/world/systems/services';
import type { ServicesManager } from '@/common/api/systems';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { copy } from '@/common/lib/model';
import { effectScope, reactive } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import type { ControlSystemEditor } from './editor';
import { modelRules } from './model-rules';
import { useSystemScreen } from './screen';
import { openSystem } from '../testing';

type Module = (editor: ControlSystemEditor) => object;
interface Given {
  readonly system?: Partial<controlSystemModel>;
  readonly panel?: Partial<LoadedPanel>;
  readonly services?: Partial<ServicesManager>;
}

/** An editor for a system with only these modules and the model rules. */
export function editorWith(modules: readonly Module[], { system, panel, services }: Given): ControlSystemEditor {
  // Services come last and so replace a services_manager given within system.
  const controlSystem = { ...system, services_manager: { ...noServices(), ...services } };
  const editor = reactive({
    controlSystem,
    panel: { device_informations: [], ...panel },
    pristineControlSystem: copy({ ...controlSystem, panel }),
    cellular: ControlSystemsService.cellular,
  }) as never as ControlSystemEditor;
  // The model rules go first, so that the other modules can already read them while being set up.
  // A later module replaces members of the same name.
  for (const module of [modelRules, ...modules])
    Object.defineProperties(editor, Object.getOwnPropertyDescriptors(module(editor)));
  return editor;
}

/** An editor for a loaded system with these modules, and a new stand-in cloud. `leave` closes its screen. */
export async function openEditor(modules: readonly Module[], id: number | 'new', customerId: number) {
  const cloud = await programmingCloud();
  useRouter({ current: { value: { params: {} } } });
  await openSystem(id, customerId);
  // Screen and modules run in one scope, so leave also triggers their onScopeDispose hooks.
  const screen = effectScope();
  const editor = screen.run(useSystemScreen) as ControlSystemEditor;
  // This form has no check method, so a test of code that calls it must add one.
  Object.assign(editor, { sysForm: { pristine() {} }, competitorInfo: { img: null } });
  for (const module of modules)
    Object.defineProperties(editor, Object.getOwnPropertyDescriptors(screen.run(() => module(editor))!));
  return { cloud, editor, leave: () => screen.stop() };
}
