/** The content of the guide's pages, from the lists in `data/`. `markup` is the name of a sample. */

export interface Chip {
  name: string;
  /** The colour as a style sheet writes it. */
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
  /** How the widget is written in a template. */
  restrict: string;
  attributes: { title: string; fxn: string; options: string }[];
  /** Also the name of a sample. */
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
