import { makeAutoObservable, observableRef } from 'mobx';
import type { CameraMedia } from '../../media/camera_media';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RefusalMessages } from '../../remote/refusal';
import { loadWithRetry } from '../../ui/load_with_retry';
import { EventConfirmations } from '../event_confirmations';
import { signalPerson } from '../members/peers';
import { ask, notifyServer } from '../requests';
import { sendSignal } from '../signals';

/** Somebody who is watched, or who watches. */
export interface Watching {
  readonly nameId: number;
  readonly nickname: Nickname;
  /** "" until the server has told. */
  readonly requestId: string;
}

export interface Asking extends Watching {
  /** After several strangers who got no yes: listed, but not shown over the chat. */
  readonly isQuiet: boolean;
}

export interface OwnWatch extends Watching {
  /** `accepted` by the camera's owner. */
  readonly status: 'asking' | 'accepted' | 'ended';
  /** The server has taken the wish, if maybe without a number. */
  readonly isTaken: boolean;
  readonly wasRefused: boolean;
  /** Why it has ended, in words. */
  readonly reason: string;
}

/** Who watches whose camera, for as long as the stay in the room. Each change replaces a list. */
class RoomCameras {
  media: CameraMedia | null = null;
  /** Who asks to see the user's camera. */
  requests: readonly Asking[] = [];
  /** Who may see it. */
  viewers: readonly Watching[] = [];
  /** Whom the user watches, or wants to. */
  watches: readonly OwnWatch[] = [];
  /** The device has taken the camera away, and has no other. */
  onCameraLost = (_reason: unknown) => {};
  onUnreachable = (_nameId: number) => {};
  onClosedThere = (_nameId: number) => {};

  constructor() {
    makeAutoObservable(this, {
      media: observableRef,
      requests: observableRef,
      viewers: observableRef,
      watches: observableRef,
      onCameraLost: false,
      onUnreachable: false,
      onClosedThere: false,
    });
  }

  async load(): Promise<CameraMedia> {
    const { CameraMedia } = await loadWithRetry(() => import('../../media/camera_media'));
    if (this.media) return this.media;
    this.media = new CameraMedia({
      send: (nameId, signal) => {
        const person = [...this.viewers, ...this.watches].find((one) => one.nameId === nameId);
        const target = { scope: 'room_camera', media: 'video' } as const;
        if (person) void signalPerson(person, { ...signal, ...target });
      },
      onCameraLost: (reason) => this.onCameraLost(reason),
      onUnreachable: (nameId) => this.onUnreachable(nameId),
      onClosedThere: (nameId) => this.onClosedThere(nameId),
    });
    this.change({});
    return this.media;
  }

  change(lists: Partial<Pick<RoomCameras, 'requests' | 'viewers' | 'watches'>>): void {
    Object.assign(this, lists);
    const accepted = this.watches.filter(({ status }) => status === 'accepted');
    this.media?.apply({
      own: model.ownNameId,
      viewers: new Set(this.viewers.map(({ nameId }) => nameId).filter((nameId) => nameId > 0)),
      watched: new Set(accepted.map(({ nameId }) => nameId)),
    });
  }

  /** Nobody watches anybody any more. */
  clear(): void {
    this.change({ requests: [], viewers: [], watches: [] });
  }
}

export const roomCameras = new RoomCameras();

/** The list without what concerns that member. */
export function without<Entry extends Watching>(
  list: readonly Entry[],
  nameId: number,
): readonly Entry[] {
  return list.filter((entry) => entry.nameId !== nameId);
}

/** Takes the user's picture away from these. They may not know it, nor the server: to both they were accepted. */
export function endViews(ended: readonly Watching[], reason = ''): void {
  roomCameras.change({ viewers: roomCameras.viewers.filter((one) => !ended.includes(one)) });
  for (const { nameId, requestId } of ended) sendClosed(nameId, requestId, reason);
}

/**
 * One of the two ends a watch. Their phone hears it from this one, too: a server that was restarted knows
 * nothing of it.
 */
export function sendClosed(targetNameId: number, requestId: string, reason = ''): void {
  const { number: roomNo } = model.room;
  const watch = { roomNo, action: 'close', targetNameId, requestId, reason } as const;
  void notifyServer((transport) => transport.cameraWatch(watch));
  const payload = { requestId, reason };
  void sendSignal({
    scope: 'room_camera',
    media: 'video',
    kind: 'bye',
    toNameId: targetNameId,
    payload,
  });
}

/** What the server tells of a watch answers who asked for it, by the owner, or allowed it, by its id. */
export const watchEvents = new EventConfirmations();

type WatchAction = 'request' | 'accept' | 'reject';

/** The event that proves the answer counts as one: a reply can be lost. */
export function requestOf(
  action: WatchAction,
  targetNameId: number,
  requestId = '',
  reason = '',
  messages?: RefusalMessages,
) {
  const watch = { roomNo: model.room.number, action, targetNameId, requestId, reason };
  const key = requestId || `${targetNameId}`;
  return ask((transport) => watchEvents.replyOrEvent(key, transport.cameraWatch(watch)), messages);
}
