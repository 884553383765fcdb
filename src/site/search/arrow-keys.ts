/** The Up and Down keys move the focus from the search field through the first links of the rows, and back. */
export function followArrowKeys(event: KeyboardEvent): void {
  const way = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  const page = event.currentTarget as HTMLElement;
  const stops = [...page.querySelectorAll<HTMLElement>('input[type=search], tbody tr')];
  const here = stops.findIndex((stop) => stop.contains(event.target as Node));
  if (!way || here < 0) return;
  event.preventDefault();
  const next = stops[here + way];
  (next?.querySelector('a') ?? next)?.focus();
}
