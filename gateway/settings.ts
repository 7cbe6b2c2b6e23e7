const { env } = process;

export function readNumber(name: string, fallback: number, max: number): number {
  const text = env[name]?.trim() || String(fallback);
  if (/^\d+$/.test(text) && Number(text) <= max) return Number(text);
  throw new Error(`${name} must be a number from 0 to ${max}, not "${text}".`);
}

export function readSwitch(name: string, fallback: boolean): boolean {
  const text = env[name]?.trim().toLowerCase();
  if (text === 'on') return true;
  if (text === 'off') return false;
  if (text) console.error(`${name} is ignored: it can only be "on" or "off".`);
  return fallback;
}
