import { isIPv4, isIPv6 } from 'node:net';
import type { Servers } from '../src/platform/network';

export interface ServerSettings {
  /** Base URL of the API server. */
  serviceUrl: string;
  /** Defaults to the host of `serviceUrl`. */
  realtimeHost?: string;
  /** The service's website; defaults to `serviceUrl`. */
  webUrl?: string;
  /** The control panel's website; defaults to `serviceUrl`. */
  panelUrl?: string;
}

export function isLoopback(host: string): boolean {
  return host === 'localhost' || host === '::1' || (isIPv4(host) && host.startsWith('127.'));
}

/** The host of a URL as sockets expect it: an IPv6 address without its brackets. */
export function hostOf(url: URL): string {
  return url.hostname.replace(/^\[(.*)\]$/, '$1');
}

export function readServers(settings: ServerSettings): Servers {
  const api = secureOrigin(settings.serviceUrl, 'SERVICE_URL');
  return {
    api,
    web: settings.webUrl ? secureOrigin(settings.webUrl, 'WEB_URL') : api,
    panel: settings.panelUrl ? secureOrigin(settings.panelUrl, 'PANEL_URL') : api,
    realtimeHost: readHost(settings.realtimeHost, 'REALTIME_HOST') || hostOf(new URL(api)),
  };
}

function readHost(text = '', setting: string): string {
  const host = text.trim().toLowerCase();
  if (isIPv6(host) || !/[:/]/.test(host)) return host;
  throw new Error(
    `${setting} must be a host alone, such as example.com, without a port (it is "${text}").`,
  );
}

export function secureOrigin(text: string, setting: string): string {
  let url: URL;
  try {
    url = new URL(text);
  } catch {
    throw new Error(
      `${setting} must be a full address such as https://example.com, not "${text}".`,
    );
  }
  const allowed =
    url.protocol === 'https:' || (url.protocol === 'http:' && isLoopback(hostOf(url)));
  if (!allowed) {
    // Without the rest of the URL, which could contain a password or key.
    const start = `${url.protocol}//${url.host}`;
    throw new Error(`${setting} must begin with https:// (it is "${start}").`);
  }
  if (url.pathname !== '/') {
    console.error(`The path in ${setting} is ignored: the app uses ${url.origin}.`);
  }
  return url.origin;
}
