import { type IObservableArray, observable } from 'mobx';
import type { RoomState } from '../../model/room_state';
import { memory } from '../memory';

interface Announcement {
  readonly label: string;
  readonly actor: string;
  readonly text: string;
}

/** Those that are still to be put in front of the user. */
export const announcements = memory<RoomState, IObservableArray<Announcement>>(() =>
  observable.array<Announcement>([], { deep: false }),
);
