/*
 * Derives the kind of connection from what the browser reports, and reports it again when that may
 * have changed. The gateway is asked only if the browser claims to be offline.
 */
import type { Connectivity, ConnectivityReading } from '../connectivity';
import { withTimeout } from './with_timeout';

/** The connection properties that mobile browsers report. */
interface NetworkInformation extends EventTarget {
  readonly type?: string;
}

const GATEWAY_TIMEOUT_MS = 2_000;

export class WebConnectivity implements Connectivity {
  private readonly information = (navigator as { connection?: NetworkInformation }).connection;

  async check(): Promise<ConnectivityReading> {
    if (!navigator.onLine && !(await canReachGateway())) return ['none'];
    const type = this.information?.type;
    if (type === 'cellular') return ['mobile'];
    // Browsers that don't report a type end up here with 'other'.
    return [type === 'wifi' || type === 'ethernet' ? type : 'other'];
  }

  onChange(listener: (reading: ConnectivityReading) => void): () => void {
    const subscription = new AbortController();
    const { signal } = subscription;
    let lastReport = 0;
    const report = async () => {
      // A check can take up to two seconds while offline, so an older one may finish after a newer
      // one. Only the latest may report, and none after unsubscribing.
      const reportNumber = ++lastReport;
      const reading = await this.check();
      if (reportNumber === lastReport && !signal.aborted) listener(reading);
    };
    window.addEventListener('online', report, { signal });
    window.addEventListener('offline', report, { signal });
    this.information?.addEventListener('change', report, { signal });
    return () => subscription.abort();
  }
}

/** Whether the gateway can be reached. If it runs on this device, it can be reached even without a network. */
async function canReachGateway(): Promise<boolean> {
  try {
    const reply = await withTimeout(
      GATEWAY_TIMEOUT_MS,
      fetch('/tunnel/http', { cache: 'no-store' }),
    );
    // The status doesn't matter: even an error reply counts if it carries this header.
    return reply.headers.has('x-tunnel');
  } catch {
    return false;
  }
}
