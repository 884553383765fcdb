let text = '';
const shared = { data: '' as unknown };

/** A text and an object that screens hand to one another. */
export const sharedProperties = {
  getString: (): string => text,
  setString: (value: string): void => {
    text = value;
  },
  getObject: () => shared,
};
