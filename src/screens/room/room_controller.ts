import { makeObservable, observable, reaction } from 'mobx';
import { model } from '../../model/model';
import { platform } from '../../platform/platform';
import { conversations } from '../../session/chat/conversations';
import { pullPrivateMessages } from '../../session/chat/private_messages';
import { roomConnection } from '../../session/connection/room_connection';
import { openRoomScreen } from '../../session/room_screen';
import { Scope } from '../../session/scope';
import { isRoomOnTop } from '../../session/visible_conversation';
import { personalSettings } from '../../settings/personal_settings';
import { onBack } from '../../ui/back';
import { loadWithRetry } from '../../ui/load_with_retry';
import { navigation } from '../../ui/navigation';
import { CameraControl } from './cameras/camera_control';
import { Composer } from './composer';
import { WindowLayout } from './floating/window_layout';
import './leave/leave_on_sign_out';
import { roomExit } from './leave/room_exit';
import { offerLockScreenButtons } from './lock_screen_buttons';
import { MicControl } from './mic/mic_control';
import { TimelineScroll } from './timeline_scroll';

const OPENING_SYNCS_MS = [0, 900, 2200];
const PRESENCE_SYNC_MS = 90_000;
/** Late enough not to compete with the requests that the room itself needs. */
const CATALOGUES_DELAY_MS = 20_000;

/**
 * The state and actions of the room's screen. Each part has a single task. The state of the room
 * itself is in the model.
 */
export class RoomController {
  readonly composer = new Composer();
  readonly mic = new MicControl();
  readonly cameras = new CameraControl();
  readonly windows = new WindowLayout();
  readonly timeline = new TimelineScroll();
  readonly exit = roomExit;
  /**
   * Whether the member panel is open on wide screens. There it is beside the chat and covers
   * nothing, so it stays open until the user closes it.
   */
  isMemberPanelOpen = true;
  /** The button that opened the members drawer by key, and gets the focus back; null after a tap or click. */
  drawerOpener: HTMLElement | null = null;

  constructor() {
    makeObservable(this, { isMemberPanelOpen: observable });
  }

  /** Starts the timers and observers of the screen. Returns a function that stops them. */
  start(): () => void {
    const scope = new Scope();
    scope.addCleanup(openRoomScreen());
    this.composer.startObserving(scope);
    this.mic.startObserving(scope);
    this.cameras.startObserving(scope);
    this.exit.startObserving(scope);
    offerLockScreenButtons(scope, this.exit);
    this.handleBackKey(scope);
    this.handleEscape(scope);
    this.followSettings(scope);
    this.syncPresenceRegularly(scope);
    scope.addCleanup(
      reaction(
        () => model.room.scrollTarget,
        (key) => this.showLine(key),
      ),
    );
    scope.after(CATALOGUES_DELAY_MS, () => void loadCatalogues());
    // Private messages that arrived before the screen was open are still on the server.
    void pullPrivateMessages();
    return () => scope.end();
  }

  /** Returns to the public chat, and opens the members drawer there. */
  openMembers(): void {
    conversations.showPublicSilently();
    this.openDrawer();
  }

  closeDrawer(): void {
    model.room.isMembersDrawerOpen = false;
  }

  toggleDrawer(button: HTMLElement): void {
    const isKeyPress = button.matches(':focus-visible');
    // If the button kept the focus, the next space that is typed would press it again.
    if (!isKeyPress) button.blur();
    this.drawerOpener = isKeyPress ? button : null;
    if (model.room.isMembersDrawerOpen) this.closeDrawer();
    else this.openDrawer();
  }

  toggleMemberPanel(): void {
    this.isMemberPanelOpen = !this.isMemberPanelOpen;
  }

  private openDrawer(): void {
    model.room.isInboxOpen = false;
    model.room.isMembersDrawerOpen = true;
    void roomConnection.syncPresence(true);
  }

  private showLine(key: number | undefined): void {
    if (key !== undefined) this.timeline.jumpTo(model.room.openConversationId, key);
  }

  /** Each press of the back key goes back one step. In the public chat, the back key leaves the room. */
  private handleBackKey(scope: Scope): void {
    const { cameras, exit } = this;
    const leave = () => void exit.confirmAndLeaveRoom();
    const openPublicChat = () => {
      platform.phone.selectionClick();
      conversations.openPublicChat();
    };
    scope.addCleanup(onBack(leave, 'first screen'));
    closeOnBack(scope, () => model.room.openPeerNickname !== '', openPublicChat);
    closeOnBack(scope, () => model.room.isInboxOpen, openPublicChat);
    closeOnBack(
      scope,
      () => model.room.isMembersDrawerOpen,
      () => this.closeDrawer(),
    );
    closeOnBack(
      scope,
      () => cameras.isOwnCameraOn,
      () => void cameras.toggleCamera(),
    );
    closeOnBack(
      scope,
      () => cameras.watchedMember !== null,
      () => cameras.endWatch(),
    );
  }

  /**
   * Escape closes the smile panel or, if it isn't open, the members drawer. Unlike the back key, it never closes
   * a conversation or leaves the room.
   */
  private handleEscape(scope: Scope): void {
    const { composer } = this;
    const close = ({ key, repeat, isComposing, target }: KeyboardEvent) => {
      if (key !== 'Escape' || repeat || isComposing || !isRoomOnTop()) return;
      // A search field with text clears it first.
      if ((target as Element).matches('[type=search]:not(:placeholder-shown)')) return;
      if (composer.isSmilePanelOpen) composer.isSmilePanelOpen = false;
      else this.closeDrawer();
    };
    // Runs before dialogs handle the key, so that a dialog that it closes still counts as open.
    document.addEventListener('keydown', close, { capture: true });
    scope.addCleanup(() => document.removeEventListener('keydown', close, { capture: true }));
  }

  /** Keeps the screen on while the room is open, unless the user has disabled this in the settings. */
  private followSettings(scope: Scope): void {
    const settings = personalSettings;
    const keepScreenOn = (on: boolean) => void platform.phone.keepScreenOn(on).catch(() => {});
    scope.addCleanup(
      reaction(() => settings.roomWakeLock, keepScreenOn, { fireImmediately: true }),
    );
    scope.addCleanup(() => keepScreenOn(false));
  }

  private syncPresenceRegularly(scope: Scope): void {
    for (const delay of OPENING_SYNCS_MS) {
      scope.after(delay, () => void roomConnection.syncPresence(true));
    }
    scope.every(PRESENCE_SYNC_MS, () => {
      if (navigation.currentRoute === '/RoomChatScr') void roomConnection.syncPresence(false);
    });
  }
}

/**
 * Updates the lists of stickers and entrance effects that the user owns, which are available only
 * from the room's server.
 */
async function loadCatalogues(): Promise<void> {
  const { refreshCatalogues } = await loadWithRetry(
    () => import('../../account/store/catalogue_refresh'),
  );
  await refreshCatalogues();
}

/**
 * Lets the back key close something while it is open. If several things are open, the last one
 * opened closes first.
 */
function closeOnBack(scope: Scope, isOpen: () => boolean, close: () => void): void {
  let unregister = () => {};
  const apply = (open: boolean) => {
    unregister();
    unregister = open ? onBack(close, 'first screen') : () => {};
  };
  scope.addCleanup(reaction(isOpen, apply, { fireImmediately: true }));
  scope.addCleanup(() => unregister());
}
