import { isSensor, NO_SENSOR } from '@/common/programming/sensors';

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
/** The same for a zone: not every device is one. */
export const SENSOR_RULES = {
  ...SERIAL_RULES,
  checks: { sensor: (_: unknown, serial: string) => serial.length !== 8 || isSensor(serial) },
  messages: { ...SERIAL_RULES.messages, sensor: NO_SENSOR },
};
