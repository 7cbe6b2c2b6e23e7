import { makeAutoObservable, observableRef } from 'mobx';
import type { CameraMedia } from '../../media/camera_media';
import { model } from '../../model/model';
import type { Nickname } from '../../model/nicknames';
import type { RefusalMessages } from '../../remote/refusal';
import { loadWithRetry } from '../../ui/load_with_retry';
import { EventConfirmations } from '../event_confirmations';
import { signalPerson } from '../members/peers';
import { notifyServer, sendRequest } from '../requests';
import { sendSignal } from '../signals';

/** Somebody who watches the user's camera, or whose camera the user watches. */
export interface WatchParticipant {
  readonly nameId: number;
  readonly nickname: Nickname;
  /** "" until the server has assigned an id. */
  readonly requestId: string;
}

export interface PendingViewer extends WatchParticipant {
  /**
   * The request is listed, but doesn't appear over the chat, because this member, or strangers in
   * general, have already asked several times without being accepted.
   */
  readonly isQuiet: boolean;
}

export interface OwnWatch extends WatchParticipant {
  /** `accepted` means that the camera's owner has accepted the request. */
  readonly status: 'asking' | 'accepted' | 'ended';
  /** The server has accepted the request, but may not have sent an id. */
  readonly isAcceptedByServer: boolean;
  readonly wasRefused: boolean;
  /** The message that tells the user why watching has ended. */
  readonly reason: string;
}

/** Who watches whose camera during the stay in the room. The lists are replaced on every change. */
class RoomCameras {
  media: CameraMedia | null = null;
  /** Members who ask to see the user's camera. */
  requests: readonly PendingViewer[] = [];
  /** Members who may see the user's camera. */
  viewers: readonly WatchParticipant[] = [];
  /** Members whose cameras the user watches, or wants to watch. */
  watches: readonly OwnWatch[] = [];
  /** Called when the camera is no longer available and the device has no other. */
  onCameraLost = (_reason: unknown) => {};
  onUnreachable = (_nameId: number) => {};
  onClosedByPeer = (_nameId: number) => {};

  constructor() {
    makeAutoObservable(this, {
      media: observableRef,
      requests: observableRef,
      viewers: observableRef,
      watches: observableRef,
      onCameraLost: false,
      onUnreachable: false,
      onClosedByPeer: false,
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
      onClosedRemotely: (nameId) => this.onClosedByPeer(nameId),
    });
    this.update({});
    return this.media;
  }

  update(lists: Partial<Pick<RoomCameras, 'requests' | 'viewers' | 'watches'>>): void {
    Object.assign(this, lists);
    const accepted = this.watches.filter(({ status }) => status === 'accepted');
    this.media?.apply({
      own: model.ownNameId,
      viewers: new Set(this.viewers.map(({ nameId }) => nameId).filter((nameId) => nameId > 0)),
      watched: new Set(accepted.map(({ nameId }) => nameId)),
    });
  }

  clear(): void {
    this.update({ requests: [], viewers: [], watches: [] });
  }
}

export const roomCameras = new RoomCameras();

/** Returns the list without the member's entries. */
export function withoutMember<Entry extends WatchParticipant>(
  list: readonly Entry[],
  nameId: number,
): readonly Entry[] {
  return list.filter((entry) => entry.nameId !== nameId);
}

/**
 * Stops showing the user's camera to these viewers. Both they and the server are told, since they may
 * still consider the viewers accepted.
 */
export function disconnectViewers(ended: readonly WatchParticipant[], reason = ''): void {
  roomCameras.update({ viewers: roomCameras.viewers.filter((one) => !ended.includes(one)) });
  for (const { nameId, requestId } of ended) sendWatchClosed(nameId, requestId, reason);
}

/**
 * Tells the server that watching a camera has ended. The other phone is also told directly, since a
 * restarted server no longer knows the request.
 */
export function sendWatchClosed(targetNameId: number, requestId: string, reason = ''): void {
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

/**
 * Events that confirm a camera request, or the answer to one, if the reply is lost. Requests are keyed
 * by the owner's id, answers by the request's id.
 */
export const watchConfirmations = new EventConfirmations();

type WatchAction = 'request' | 'accept' | 'reject';

/**
 * Sends a camera request, or the answer to one. If the reply is lost, an event that confirms it counts
 * instead.
 */
export function sendWatchRequest(
  action: WatchAction,
  targetNameId: number,
  requestId = '',
  reason = '',
  messages?: RefusalMessages,
) {
  const watch = { roomNo: model.room.number, action, targetNameId, requestId, reason };
  const key = requestId || `${targetNameId}`;
  return sendRequest(
    (transport) => watchConfirmations.replyOrEvent(key, transport.cameraWatch(watch)),
    messages,
  );
}
