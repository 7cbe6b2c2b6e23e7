import type { Servers } from '../network';

/** What the gateway writes into the page. */
export interface PageSettings extends Servers {
  /** As which build the app introduces itself to the service. */
  readonly appBuild: number;
}

export function readPageSettings(page = document): PageSettings {
  return JSON.parse(page.getElementById('settings')!.textContent!);
}
