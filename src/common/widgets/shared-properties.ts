// No caller yet: the names here were agreed on for work to come.

let text = '';
const shared = { data: '' as unknown };

/** A text and an object that one screen passes to another. */
export const sharedProperties = {
  getString: (): string => text,
  setString: (value: string): void => {
    text = value;
  },
  getObject: () => shared,
};
