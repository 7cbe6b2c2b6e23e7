import type { TranslationKey } from '../../i18n/translations';

/** The differences between the kinds of games, apart from their boards. */
interface KindRules {
  /** The route of the page on which the game is played. */
  readonly page: '/GameHubScr' | '/ServerLudoScr';
  /**
   * Whether users have to join again when they return to a seat that they still have. For other games the server
   * might reject that, and loading the game is enough.
   */
  readonly needsRejoin: boolean;
  /** The reason that is sent with the request to leave a table. */
  readonly leaveReason: string;
  /** The texts about entering and leaving a table, its end, and invitations to it. */
  readonly messages: {
    readonly createFailed: TranslationKey;
    readonly joinFailed: TranslationKey;
    readonly watchFailed: TranslationKey;
    readonly left: TranslationKey;
    readonly ended: TranslationKey;
    readonly invitation: TranslationKey;
    readonly invitedBy: TranslationKey;
    readonly invited: TranslationKey;
    /** Missing for games whose board already shows that the user has joined. */
    readonly joined?: TranslationKey;
    readonly joinedAgain?: TranslationKey;
    readonly joinedAfterLoss?: TranslationKey;
    readonly watching?: TranslationKey;
    readonly watchingAgain?: TranslationKey;
  };
}

const LUDO: KindRules = {
  page: '/ServerLudoScr',
  needsRejoin: true,
  leaveReason: 'left_ludo',
  messages: {
    createFailed: 'ludo_create_failed',
    joinFailed: 'ludo_enter_failed',
    watchFailed: 'ludo_watch_failed',
    left: 'ludo_left',
    ended: 'ludo_ended',
    invitation: 'ludo_invitation',
    invitedBy: 'ludo_invitation_by',
    invited: 'ludo_invitation_text',
    joined: 'ludo_entered',
    joinedAgain: 'ludo_resumed',
    joinedAfterLoss: 'ludo_resumed_after_loss',
    watching: 'ludo_now_watching',
    watchingAgain: 'ludo_resumed_watching',
  },
};

const OTHER_GAMES: KindRules = {
  page: '/GameHubScr',
  needsRejoin: false,
  leaveReason: 'left',
  messages: {
    createFailed: 'games_create_failed',
    joinFailed: 'games_enter_failed',
    watchFailed: 'games_watch_failed',
    left: 'games_left',
    ended: 'games_ended',
    invitation: 'games_invitation',
    invitedBy: 'games_invitation_by',
    invited: 'games_invitation_text',
  },
};

export const rulesOf = (kind: string): KindRules => (kind === 'ludo' ? LUDO : OTHER_GAMES);
