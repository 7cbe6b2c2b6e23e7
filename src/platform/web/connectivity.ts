import type { Connectivity, ConnectivityReading } from '../connectivity';
import { withTimeout } from './with_timeout';

/** What browsers on phones tell about the connection. */
interface NetworkInformation extends EventTarget {
  readonly type?: string;
}

const LONGEST_TRIAL_MS = 2_000;

export class WebConnectivity implements Connectivity {
  private readonly information = (navigator as { connection?: NetworkInformation }).connection;

  async check(): Promise<ConnectivityReading> {
    if (!navigator.onLine && !(await reachesGateway())) return ['none'];
    const type = this.information?.type;
    if (type === 'cellular') return ['mobile'];
    return [type === 'wifi' || type === 'ethernet' ? type : 'other'];
  }

  onChange(listener: (reading: ConnectivityReading) => void): () => void {
    const ended = new AbortController();
    const { signal } = ended;
    let lastEvent = 0;
    const report = async () => {
      const event = ++lastEvent;
      const reading = await this.check();
      if (event === lastEvent && !signal.aborted) listener(reading);
    };
    window.addEventListener('online', report, { signal });
    window.addEventListener('offline', report, { signal });
    this.information?.addEventListener('change', report, { signal });
    return () => ended.abort();
  }
}

/** Without a network, a gateway on this very machine still answers. */
async function reachesGateway(): Promise<boolean> {
  try {
    const reply = await withTimeout(LONGEST_TRIAL_MS, fetch('/tunnel/http', { cache: 'no-store' }));
    return reply.headers.has('x-tunnel');
  } catch {
    return false;
  }
}
