import type { PublicLine } from '../model/lines';
import { type Member, newMember } from '../model/members';
import { model } from '../model/model';
import { asNickname } from '../model/nicknames';
import { RoomState } from '../model/room_state';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { setPlatform } from '../platform/platform';
import { FakeRealtimeServer } from '../remote/fake_realtime_server';
import { Transport } from '../remote/transport';
import { stripIsolateMarks } from '../text/bidi';
import { decodeNamed } from '../text/decode_nickname';
import type { JsonObject } from '../text/lenient_json';
import { navigation } from '../ui/navigation';
// biome-ignore lint/plugin: tests in every folder need to receive messages
import { dispatch } from './connection/dispatcher';
// biome-ignore lint/plugin: the same
import { persistedTab } from './connection/persisted_tab';
// biome-ignore lint/plugin: the same
import { persistedStay } from './persistence/persisted_stay';
import { currentSession, RoomSession, replaceSession } from './room_session';

const OWN = { nameId: 5, nickname: asNickname('Nour') };

/** Simulates the user in room 7, and a server whose replies the test chooses. */
export class TestRoom {
  readonly device: FakePlatform = fakePlatform();
  readonly server = new FakeRealtimeServer(this.device.network);

  constructor() {
    persistedStay.release();
    this.device.network.onHttp = () => reply({ data: {} });
    setPlatform(this.device);
    this.server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', nameId: OWN.nameId }];
    // Removes games that are left over from the previous test.
    model.room = new RoomState();
    model.resetRoom();
    model.room.number = '7';
    model.ownNickname = OWN.nickname;
    model.ownNameId = OWN.nameId;
    model.ignoredNicknames = [];
    model.isAppInForeground = true;
    navigation.replaceAll('/RoomChatScr');
  }

  /** Opens a connection that replaces the previous one. */
  async connect(): Promise<void> {
    this.disconnect();
    const client = { meta: {}, cpu: '', deviceKey: '', hardDisk: '', icon: '' };
    const room = { nameId: 0, nickname: OWN.nickname, roomNumber: '7' };
    const transport = await Transport.connectAs(client, room);
    const session = new RoomSession(transport);
    session.joinedRoomNumber = '7';
    transport.messages.listen({ onMessage: (envelope) => dispatch(envelope, session) });
    replaceSession(session);
  }

  disconnect(): void {
    const session = currentSession();
    session?.scope.end();
    void session?.transport.close();
    replaceSession(null);
  }

  /** Starts to store the stay, so that it outlives the page. */
  async beginStay(): Promise<void> {
    await persistedStay.begin();
  }

  /** Simulates closing the page without leaving the room. */
  endPage(): void {
    this.disconnect();
    persistedStay.release();
  }

  /** Simulates reloading the page in the same tab. `endMore` ends what the test itself has started. */
  async reload(endMore = () => {}): Promise<void> {
    await persistedTab.save();
    this.endPage();
    endMore();
    model.room = new RoomState();
    await persistedTab.restore();
    await this.beginStay();
  }

  /** Simulates opening another page. By default, the same user enters the same room there. */
  async startPage({ number = '7', nickname = 'Nour' } = {}): Promise<void> {
    model.room = new RoomState();
    model.room.number = number;
    model.ownNickname = asNickname(nickname);
    await this.beginStay();
  }

  /** Sends a message from the server, and resolves when the client has handled it. */
  async receive(op: string, data: JsonObject): Promise<void> {
    this.server.push(op, data);
    await this.device.clock.advance(0);
  }

  /** Sends a member list with the user and these other people. */
  receiveMembers(...others: readonly (readonly [nameId: number, nickname: string])[]) {
    const members = others.map(([nameId, nickname]) => ({ nameId, nickname }));
    return this.receive('PRESENCE_STATE', { members: [OWN, ...members] });
  }

  /** The lines of the public chat as text, oldest first. */
  get texts(): readonly string[] {
    return roomTexts();
  }
}

/** The lines of the public chat as text, oldest first. A line without text is shown as its actor and kind. */
export function roomTexts(): readonly string[] {
  return model.room.publicLines.rows.map(textOfLine);
}

function textOfLine(line: PublicLine): string {
  return 'body' in line ? stripIsolateMarks(line.body) : `${line.actor}: ${line.kind}`;
}

export function addMember(nameId: number, written: string, facts: Partial<Member> = {}): Member {
  const member = { ...newMember(nameId), ...decodeNamed(written, nameId), ...facts };
  model.room.members.add(member);
  return member;
}
