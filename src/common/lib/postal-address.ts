type Part = string | number | null | undefined;

const join = (parts: readonly Part[], between: string) => parts.filter(Boolean).join(between);

/** A postal address on two lines. Missing parts are left out. */
export const formatPostalAddress = (
  address_1?: Part,
  address_2?: Part,
  city?: Part,
  state?: Part,
  postal_code?: Part,
) => ({
  topLine: join([address_1, address_2], ' '),
  bottomLine: join([join([city, state], ', '), postal_code], ' '),
});
