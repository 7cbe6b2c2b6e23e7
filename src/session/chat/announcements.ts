import { type IObservableArray, observable } from 'mobx';
import type { RoomState } from '../../model/room_state';
import { perOwner } from '../per_owner';

interface Announcement {
  readonly label: string;
  readonly actor: string;
  readonly text: string;
}

/** Announcements that still have to be shown in a dialog. */
export const pendingAnnouncements = perOwner<RoomState, IObservableArray<Announcement>>(() =>
  observable.array<Announcement>([], { deep: false }),
);
