/** A moment as clients show it: "2026-01-31 09:05". */
export function dateText(time: number): string {
  return new Date(time).toLocaleString('sv-SE').slice(0, 16);
}
