/** Groups rows by day in local time, earliest first. */
export function byDay<Row>(rows: readonly Row[], startOf: (row: Row) => string): Row[][] {
  const dayOf = (row: Row) => new Date(startOf(row)).toDateString();
  const days: Row[][] = [];
  for (const row of rows.toSorted((one, other) => Date.parse(startOf(one)) - Date.parse(startOf(other)))) {
    const day = days.at(-1);
    if (day && dayOf(day[0]) === dayOf(row)) day.push(row);
    else days.push([row]);
  }
  return days;
}
