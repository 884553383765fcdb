/** What the pages of the guide are made of: lists in `data/`. `markup` names a sample. */

export interface Chip {
  name: string;
  /** As a style sheet has it. */
  bcolor: string;
  text_light: boolean;
  uses: string[];
}
interface Component {
  object_name: string;
  footer_detail: string;
  object_data: { input_states: { state_name: string; markup: string; details: string }[] };
}
export interface Widget {
  desc: string;
  /** How it is written into a page. */
  restrict: string;
  attributes: { title: string; fxn: string; options: string }[];
  /** Names a sample, too. */
  code_example: string;
}

export interface StyleData {
  color: { family_name: string; chips: Chip[] };
  typography: { object_name: string; markup: string; details: string };
  layout: { object_title: string; atoms: Component[] };
  notification: { object_title: string; atoms: Component[] };
  form: { object_title: string; atoms: Component[]; molecules: Component[]; organisms: Component[] };
  icon: { family_name: string; icons: { name: string }[]; details: string };
  svg: { family_name: string; svg_list: { name: string; link: string }[]; details: string };
  directive: { name: string; info: Widget };
}

const files = import.meta.glob<readonly never[]>('./data/*.json', { import: 'default' });

export const getStyleData = <F extends keyof StyleData>(file: F): Promise<readonly StyleData[F][]> =>
  files[`./data/${file}-data.json`]();
