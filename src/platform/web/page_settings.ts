import type { Servers } from '../network';

/** The settings that the gateway writes into the page. */
export interface PageSettings extends Servers {
  /** The build number that the app reports to the service. */
  readonly appBuild: number;
}

export function readPageSettings(page = document): PageSettings {
  return JSON.parse(page.getElementById('settings')!.textContent!);
}
