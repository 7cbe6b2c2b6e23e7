import { openUdp } from '../platform/web/udp';
import { workerClock } from '../platform/web/worker_clock';
import { type VoiceCommand, VoiceLine } from './voice_line';

const line = new VoiceLine(openUdp, workerClock, (event) => self.postMessage(event));

self.onmessage = ({ data }: MessageEvent<VoiceCommand>) => line.handleCommand(data);
