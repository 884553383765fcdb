/** Gives the keyboard to the element with this id, once what the present event draws is there. */
export const focus = (id: string): void => {
  setTimeout(() => document.getElementById(id)?.focus());
};
