import type { CDPSession, Page } from '@playwright/test';

/** Cuts a phone's peer connections, but not its connection to the server. */
export class PeerNetwork {
  private constructor(private readonly devtools: CDPSession) {}

  /** To be called before the phone has peer connections: existing ones can't be cut. */
  static async forPhone(phone: Page): Promise<PeerNetwork> {
    const network = new PeerNetwork(await phone.context().newCDPSession(phone));
    await network.devtools.send('Network.enable');
    await network.setPacketLoss(0);
    return network;
  }

  cut(): Promise<void> {
    return this.setPacketLoss(100);
  }

  restore(): Promise<void> {
    return this.setPacketLoss(0);
  }

  private async setPacketLoss(packetLoss: number): Promise<void> {
    const throughput = { latency: 1, downloadThroughput: -1, uploadThroughput: -1 };
    const conditions = { offline: false, ...throughput, packetLoss, packetQueueLength: 1000 };
    await this.devtools.send('Network.emulateNetworkConditions', conditions);
  }
}
