/** What every wireless device has, and what to say about anything else. */
export const SERIAL_RULES = {
  pattern: /\d*/,
  minlength: 8,
  maxlength: 8,
  messages: {
    pattern: 'Must be numbers only',
    minlength: 'Serial Number must be 8 digits',
    maxlength: 'Serial Number must be 8 digits',
  },
};
export const isSerial = (text: string): boolean => /^\d{8}$/.test(text);
