import { isSensor, NO_SENSOR } from '@/common/programming/sensors';

/** The rules for the serial number of any wireless device. */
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
/** The rules for the serial number of a zone. Not every wireless device is a sensor. */
export const SENSOR_RULES = {
  ...SERIAL_RULES,
  checks: { sensor: (_: unknown, serial: string) => serial.length !== 8 || isSensor(serial) },
  messages: { ...SERIAL_RULES.messages, sensor: NO_SENSOR },
};
