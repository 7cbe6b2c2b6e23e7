/*
 * Runs a voice connection in a web worker: commands arrive as messages, and events are posted
 * back.
 */
import { openUdp } from '../platform/web/udp';
import { workerClock } from '../platform/web/worker_clock';
import { type VoiceCommand, VoiceConnection } from './voice_connection';

const connection = new VoiceConnection(openUdp, workerClock, (event) => self.postMessage(event));

self.onmessage = ({ data }: MessageEvent<VoiceCommand>) => connection.handleCommand(data);
