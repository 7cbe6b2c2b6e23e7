import type { MemberRow } from '../model/members';
import { model } from '../model/model';
import { type FakePlatform, fakePlatform } from '../platform/fake/fake_platform';
import { reply } from '../platform/fake/network';
import { usePlatform } from '../platform/platform';
import { FakeRealtimeServer } from '../remote/fake_realtime_server';
import { KestroV2Transport } from '../remote/kestro_v2_transport';
import type { Data } from '../text/lenient';
import { dispatch } from './dispatcher';
import { type IncomingPrivateLine, type RoomScreen, registerRoomScreen } from './room_screen';
import { currentSession, RoomSession, replaceSession } from './room_session';

const OWN = { nameId: 5, nickname: 'Nour' };

/** The user in room 7, with a server that says what the test wants. */
export class TestRoom {
  readonly device: FakePlatform = fakePlatform();
  readonly server = new FakeRealtimeServer(this.device.network);

  constructor() {
    this.device.network.onHttp = () => reply({ data: {} });
    usePlatform(this.device);
    this.server.answers.AUTH = () => ['AUTH_OK', { sessionId: 's', nameId: OWN.nameId }];
    model.resetRoom();
    model.room.RoomNo = '7';
    model.MyNickname = OWN.nickname;
    model.MyNameId = String(OWN.nameId);
    model.AppForeground = true;
  }

  /** Opens a connection in place of the last one. */
  async connect(): Promise<void> {
    this.disconnect();
    const client = { meta: {}, cpu: '', deviceKey: '', hardDisk: '', icon: '' };
    const room = { idcolor: '', nickname: OWN.nickname, roomNo: '7' };
    const transport = await KestroV2Transport.connectWithRoomIdentity(client, room);
    const session = new RoomSession(transport);
    transport.messages.listen({ onMessage: (envelope) => dispatch(envelope, session) });
    replaceSession(session);
  }

  disconnect(): void {
    const session = currentSession();
    session?.scope.end();
    void session?.transport.close();
    replaceSession(null);
  }

  /** The server sends this, and the client has dealt with it. */
  async receive(op: string, data: Data): Promise<void> {
    this.server.push(op, data);
    await this.device.clock.advance(0);
  }

  /** What the room's chat shows, oldest first. */
  get texts(): readonly string[] {
    return model.room.publicLines.rows.map((line) => line.Pup_Msg || line.Pup_Name);
  }
}

/** Somebody in the room. */
export function addMember(nameId: number, nickname: string, columns: Partial<MemberRow> = {}) {
  const row = { USnameId: String(nameId), USnickname: nickname, UStype: '0', ...columns };
  model.room.members.add(row as MemberRow);
  return row as MemberRow;
}

/** The room's screen while somebody looks at it. */
export class TestScreen implements RoomScreen {
  readonly privateLines: IncomingPrivateLine[] = [];
  /** The server's ids by the client's, for the lines that the user has written here. */
  readonly written = new Map<string, number>();
  readonly statuses: [string, readonly number[]][] = [];
  readonly close = registerRoomScreen(this);

  UpdateUser(): void {}
  UpdateChat(): void {}
  UpdatePrivate(): void {}
  OpenPrvt(): void {}

  appendPrivateLocal(line: IncomingPrivateLine): void {
    this.privateLines.push(line);
  }

  bindPrivateServerMessageId(clientId: string, serverId: number): boolean {
    if (!this.written.has(clientId)) return false;
    this.written.set(clientId, serverId);
    return true;
  }

  updatePrivateMessageStatuses(ids: readonly number[], status: string): void {
    this.statuses.push([status, ids]);
  }

  currentPrivatePeer(): string {
    return model.room.PrvOpenName;
  }
}
