import { randomUUID } from 'node:crypto';
import type { Push } from '../protocol/push';
import { ignoreRefusal } from '../protocol/refusal';
import { Member } from '../rooms/member';
import { roomAuthority } from '../rooms/rights';
import type { Room } from '../rooms/room';
import type { ServiceState } from '../state/service_state';
import { BYTES_PER_MS } from '../voice/voice_relay';
import { answerTo, asksAboutVoice, NO_CALLS } from './demo_bot_answers';
import { demoBotSeed } from './seed';

const NAME_ID = 100;
const ANSWER_DELAY_MS = 700;
const REJOIN_DELAY_MS = 60_000;
/** How long the bot declines further calls by the same person without explaining why again. */
const NO_CALLS_PAUSE_MS = 10 * 60_000;

const LOUD_AMPLITUDE = 400;
const PAUSE_MS = 1200;
const MIN_RECORDING_MS = 300;
const MAX_RECORDING_MS = 20_000;
/** How long after a playback the speaker's microphone may still pick up its echo from the loudspeaker. */
const ECHO_TAIL_MS = 600;

const durationOf = (frames: Buffer[]) =>
  frames.reduce((bytes, frame) => bytes + frame.length, 0) / BYTES_PER_MS;

function isLoud(frame: Buffer): boolean {
  let sum = 0;
  for (let offset = 0; offset + 1 < frame.length; offset += 2) {
    sum += Math.abs(frame.readInt16LE(offset));
  }
  return sum / (frame.length / 2) > LOUD_AMPLITUDE;
}

/**
 * A bot in one room, with which a single person can try everything: it replies to public and
 * private messages, plays back speech, and declines calls. It never starts a conversation.
 */
export class DemoBot {
  private readonly member: Member;
  private readonly home: Room;
  private readonly timers = new Set<NodeJS.Timeout>();
  private readonly askedForEcho = new Set<number>();
  private readonly toldAboutCalls = new Set<number>();
  private recording: { speaker: Member; frames: Buffer[]; loudUntil: number } | null = null;
  private isPlaying = false;
  private ignoresSpeechUntil = 0;
  private answerCount = 0;

  constructor(private readonly state: ServiceState) {
    this.home = state.room(demoBotSeed.roomNumber);
    this.member = new Member({
      nameId: NAME_ID,
      nickname: demoBotSeed.nickname,
      avatarIcon: '8',
      tier: 1,
      authority: roomAuthority(1),
      // Delayed: if the bot reacted during a change, others would be
      // notified of its reaction before that change.
      receive: (push) => this.schedule(0, () => this.receive(push)),
      hear: (speaker, speech) => this.hear(speaker, speech),
    });
    // Protects the name, so that nobody else can use it in any room.
    const { nickname, tier } = this.member;
    state.names.protect({ nameId: NAME_ID, nickname, tier, password: randomUUID() });
    this.home.join(this.member);
  }

  /** Returns to the room some time after it was removed, unless the bot is banned. */
  private rejoinLater(): void {
    this.schedule(REJOIN_DELAY_MS, () => {
      if (this.home.isBanned(this.member.authority, NAME_ID, this.member.origin))
        this.rejoinLater();
      else this.home.join(this.member);
    });
  }

  close(): void {
    for (const timer of this.timers) clearTimeout(timer);
  }

  private schedule(delay: number, run: () => void): void {
    const timer = setTimeout(() => {
      this.timers.delete(timer);
      ignoreRefusal(run);
    }, delay);
    this.timers.add(timer);
  }

  private receive({ op, data }: Push): void {
    const from = (data.from as { nameId: number } | undefined)?.nameId ?? 0;
    const text = String(data.text ?? '');
    if (op === 'ROOM_LEAVE') this.rejoinLater();
    if (op === 'MIC_STATE') this.applyMic(data.queue as object[]);
    if (from === NAME_ID) return;
    if (op === 'CHAT_MSG' && from && this.isAddressed(text, data.extra)) {
      this.answer(from, text, (answer) => this.home.chat.say(this.member, answer));
    }
    if (op === 'DM_MSG') {
      const { privateMessages } = this.state;
      const id = data.id as number;
      privateMessages.acknowledge(NAME_ID, [id]);
      this.answer(from, text, (answer) => {
        privateMessages.markRead(NAME_ID, [id]);
        const to = this.state.correspondent(from);
        if (to) privateMessages.send(this.member, to, answer);
      });
    }
    if (op === 'CALL_RING') {
      this.schedule(ANSWER_DELAY_MS, () => this.declineCall(from, data.callId as string));
    }
  }

  private declineCall(caller: number, callId: string): void {
    const { calls, privateMessages } = this.state;
    calls.end(calls.findFor(this.member, callId), 'rejected');
    const to = this.state.correspondent(caller);
    if (!to || !this.canWrite || this.toldAboutCalls.has(caller)) return;
    this.toldAboutCalls.add(caller);
    this.schedule(NO_CALLS_PAUSE_MS, () => this.toldAboutCalls.delete(caller));
    privateMessages.send(this.member, to, { text: NO_CALLS });
  }

  private get canWrite(): boolean {
    return this.member.room !== null && !this.member.restrictions.mutedUntil;
  }

  private get hasCompany(): boolean {
    return this.home.members.size > 2;
  }

  /**
   * Whether a message is meant for the bot: it contains the bot's name, replies to the bot, or was
   * written while nobody else was in the room.
   */
  private isAddressed(text: string, extra: unknown): boolean {
    const { nickname, nicknameEn } = demoBotSeed;
    const replyTo = (extra as { replyTo?: { name?: unknown } } | undefined)?.replyTo?.name;
    const isNamed =
      text.includes(nickname) || text.toLowerCase().includes(nicknameEn.toLowerCase());
    return isNamed || replyTo === nickname || !this.hasCompany;
  }

  private answer(
    nameId: number,
    text: string,
    send: (answer: ReturnType<typeof answerTo>) => void,
  ): void {
    if (asksAboutVoice(text)) this.askedForEcho.add(nameId);
    this.schedule(ANSWER_DELAY_MS, () => {
      if (!this.canWrite) return;
      this.answerCount += 1;
      send(answerTo(text, this.answerCount));
    });
  }

  private hear(speaker: Member, speech: Buffer): void {
    const now = Date.now();
    if (this.isPlaying || now < this.ignoresSpeechUntil) return;
    if (this.hasCompany && !this.askedForEcho.has(speaker.nameId)) return;
    const loud = isLoud(speech);
    if (!this.recording && loud) this.recording = { speaker, frames: [], loudUntil: 0 };
    if (this.recording?.speaker !== speaker) return;
    const { frames } = this.recording;
    frames.push(speech);
    if (loud) this.recording.loudUntil = frames.length;
    const pause = durationOf(frames.slice(this.recording.loudUntil));
    if (pause >= PAUSE_MS || durationOf(frames) >= MAX_RECORDING_MS) this.playBack();
  }

  private applyMic(queue: object[]): void {
    // Members who request the mic have priority over the bot.
    if (this.isPlaying && queue.length > 0) this.stopPlaying();
    if (this.recording && !this.home.mic.holds(this.recording.speaker)) this.playBack();
  }

  private playBack(): void {
    if (!this.recording) return;
    const { speaker, frames, loudUntil } = this.recording;
    this.recording = null;
    const spoken = frames.slice(0, loudUntil);
    if (durationOf(spoken) < MIN_RECORDING_MS) return;
    this.isPlaying = true;
    this.askedForEcho.delete(speaker.nameId);
    if (!this.home.mic.isFull) this.home.mic.share(this.member);
    this.play(spoken, Date.now());
  }

  private play([frame, ...rest]: Buffer[], dueAt: number): void {
    if (!this.isPlaying) return;
    if (!frame) {
      this.stopPlaying();
      return;
    }
    this.state.voice.speak(this.member, frame);
    const nextAt = dueAt + frame.length / BYTES_PER_MS;
    this.schedule(Math.max(0, nextAt - Date.now()), () => this.play(rest, nextAt));
  }

  private stopPlaying(): void {
    this.isPlaying = false;
    this.ignoresSpeechUntil = Date.now() + ECHO_TAIL_MS;
    this.home.mic.leave(this.member);
  }
}
