const at = (name: string) => `${import.meta.env.BASE_URL}assets/templates/import-template-${name}.csv`;

/** Empty files with the columns that an import reads. */
export const TEMPLATES = {
  cards: at('2column'),
  ZQ580: at('7-column-ZQ-user'),
  ZN20: at('5-column-ZN-user'),
};
