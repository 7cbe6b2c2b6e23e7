export const en = {
  // account_
  account_server_authority_note:
    'Your account and sessions are managed by the Kestro server. Protected chat names are managed under My Names.',

  // app_
  app_biometric_disable_confirm:
    'Your 6-digit PIN will remain the unlock method on this device. Continue?',
  app_biometric_disabled_done: 'Biometric unlock disabled',
  app_biometric_enable_reason: 'Confirm your identity to enable biometric unlock for Kestro.',
  app_biometric_enabled_done: 'Biometric unlock enabled',
  app_biometric_unlock_reason: 'Confirm your identity to unlock Kestro.',
  app_name: 'Kestro Chat',
  app_pin_disable_confirm:
    'Kestro will open directly after restart while your session is active. Continue?',
  app_pin_setup_desc: 'Choose a 6-digit PIN to protect your session when Kestro is reopened.',
  app_unlock_title: 'Unlock Kestro',

  // audio_
  audio_controls_subtitle: 'Choose output route and resync room voice. • @mode',

  // camera_
  camera_audience_summary: '@viewers connected • @requests requests',
  camera_permission_required: 'Please allow camera access first',
  camera_watch_request_body: '@name wants to watch the camera.',

  // choose_
  choose_language_subtitle:
    'Your choice will be saved and can be changed later from personal settings.',
  choose_language_title: 'Choose app language',

  // door_
  door_request_accepted: 'Accepted @name',
  door_request_added: 'New door request from @name',
  door_request_rejected: 'Rejected @name',
  door_requests_count: '@count pending request(s)',

  // edit_
  edit_profile_choose_background_count: 'Choose background (@count)',
  edit_profile_photos_count: 'Photos: @count',

  // emoji_
  emoji_classic_group_title: 'Classic group @idx',
  emoji_recent_count: '@count recent',

  // err_
  err_admin_password_wrong: 'The administrator password is incorrect',
  err_already_in_room: 'You are in this room',
  err_app_blocked: 'You have been blocked from using the application',
  err_country_banned: 'Your country is banned from entering this room',
  err_device_banned: 'This device or software is banned',
  err_device_bound_to_other: 'This membership is bound to another device.',
  err_device_first_visit: 'This is your first visit. Please try again later',
  err_device_pending_review: 'This device is currently under review',
  err_device_rejected: 'This device was rejected by moderation',
  err_first_time_retry:
    'Dear, it seems to us that this is your first entry. Please try again shortly',
  err_ip_blocked: 'This IP address is blocked',
  err_master_password_required: 'Master password is required.',
  err_name_active_elsewhere: 'This name is currently online from another device.',
  err_name_deleted: 'This name has been deleted from the system',
  err_name_disabled: 'This name has been disabled',
  err_name_expired: 'This name has expired',
  err_name_invalid: 'There is an error in the name',
  err_name_not_found: 'Protected name not found.',
  err_name_password_invalid: 'The protected-name password is incorrect.',
  err_name_password_required: 'This name is protected. Please enter the name password.',
  err_name_protected: 'This name is protected and registered with us',
  err_name_taken_in_room: 'This name is in the room',
  err_no_moderators_to_approve: 'There are no moderators to approve your entry request',
  err_room_banned: 'You are banned in this room',
  err_room_entry_rejected: 'Your room entry request was rejected',
  err_room_expired: 'This room has expired',
  err_room_full: 'The room is full',
  err_room_kicked: 'You have been removed from the room',
  err_room_locked: 'The room is locked',
  err_room_password_wrong: 'The room password is incorrect',
  err_session_replaced: 'This name has been logged in from another device',
  err_update_required: 'A new version is available, please update to continue',

  // game_
  game_jigsaw_win: 'Great! You solved the puzzle in @moves moves',
  game_maze_win: 'You reached the goal in @moves steps',

  // gift_
  gift_sent_to_name: 'Gift sent to @name',

  // mic_
  mic_mode: 'Mic mode: @mode',
  mic_name: 'Mic: @name',
  mic_permission_required: 'Please allow microphone access first',
  mic_slot_position: 'Slot @slot of @total',
  mic_speakers_count: '@count speakers active',

  // open_
  open_direct_message_with: 'Open a direct message with @name.',
  open_my_kestro: 'Open My Kestro',

  // otp_
  otp_account_auto_note: 'If the email is new, a Kestro account is created after verification.',
  otp_sent_to: 'We sent a sign-in code to @email',

  // pm_
  pm_accept_all: 'Accept all messages',
  pm_accept_all_subtitle: 'Anyone can message you',
  pm_accept_staff: 'Accept members and moderators only',
  pm_accept_staff_subtitle: 'Restrict senders to privileged users',
  pm_reject_all: 'Reject all private messages',
  pm_reject_all_subtitle: 'You will not receive private messages',

  // private_
  private_inbox_unread_count: '@count unread private conversations',
  private_message_hint: 'Message @name privately…',
  private_notice_hint: 'Write a private note to @name...',
  private_notice_target: 'Send privately to @name',

  // profile_
  profile_bio_default:
    'Welcome to Kestro Chat — rooms, voice, interaction, and a stronger identity ✨',
  profile_days_left: '@days days left',
  profile_expired_days_ago: 'Expired @days days ago',
  profile_expiry_bad_format: 'Unknown date format: @date',
  profile_expiry_warning_days: 'Warning: @days days left',
  profile_no_stories: 'No stories yet',
  profile_saved_title: 'Done',
  profile_stat_photos: 'Photos',
  profile_type_label: 'Profile type: @type',

  // public_
  public_alert_title: '.. Public alert ..',

  // queue_
  queue_count_label: '@count queued',
  queue_position_waiting: 'Queue #@position • waiting for moderator approval',
  queue_turn_status: 'Your turn is #@position',

  // rank_
  rank_label: 'Rank @rank',

  // report_
  report_on_user: 'Report on @name: @text',

  // role_
  role_unknown: 'Rank @rank',

  // room_
  room_actions_subtitle: 'Quick actions for this room and your current session. • @mode',
  room_connection_lost_reconnecting: 'Your connection was lost. Trying to reconnect…',
  room_connection_lost_title: 'Connection lost',
  room_default_title: 'Kestro Room',
  room_entry_error_generic: 'Unable to enter the room right now',
  room_entry_error_timeout: 'Room connection timed out. Please try again.',
  room_entry_waiting_timeout:
    'Your entry request has not been approved yet. Please try again later.',
  room_name_or_number_empty: 'Name or room number is empty',
  room_number: 'Room #@room',
  room_reconnect_attempt: 'Trying to reconnect',
  room_reconnect_cancel: 'Cancel connection',
  room_reconnect_keep_session: 'Reconnecting while keeping your room session…',
  room_reconnect_trying: 'Trying to reconnect…',
  room_reconnected_notice: 'Reconnected',
  room_session_current_speaker: 'Current speaker: @name',
  room_status_connected: 'Connected',
  room_status_connecting: 'Connecting',
  room_status_connection_issue: 'Connection issue',
  room_status_discovering: 'Discovering',
  room_status_idle: 'Idle',
  room_status_live: 'Live',
  room_status_reconnecting: 'Reconnecting',
  room_status_syncing: 'Syncing',
  room_summary: 'Room #@room • @count online • @mode',

  // send_
  send_vdd_to_name: 'Send Sound Emoji to @name',

  // server_
  server_name_selected: 'Selected protected name #@id',
  server_reply: 'Server reply',

  // service_
  service_server_authority_note:
    'Service purchases and provisioning are authorized only by the Kestro server; nothing is granted or debited locally.',

  // services_
  services_days_left: '@count days left',
  services_server_note:
    'These values come directly from the Kestro server and live ownership tables, not local counters.',

  // settings_
  settings_appearance: 'Appearance',
  settings_apply_color: 'Apply color',
  settings_audio: 'Audio',
  settings_audio_default: 'System default',
  settings_audio_default_subtitle: 'Let WebRTC and the device choose their normal audio processing',
  settings_audio_music: 'Music mode',
  settings_audio_music_subtitle: 'Keep the microphone signal natural without speech processing',
  settings_audio_processing_section: 'Microphone processing',
  settings_audio_voice: 'Voice mode',
  settings_audio_voice_subtitle:
    'Echo cancellation, noise suppression and automatic gain for speech',
  settings_auto_accept_camera_watch: 'Auto-accept camera viewing',
  settings_auto_accept_camera_watch_subtitle:
    'Automatically accept camera-view requests while your camera is available',
  settings_auto_scroll: 'Follow new messages automatically',
  settings_auto_scroll_subtitle:
    'Scroll only when you are already near the bottom of the conversation',
  settings_auto_welcome_enable: 'Enable auto welcome',
  settings_auto_welcome_enable_subtitle:
    'Paste the copied name inside the welcome message automatically',
  settings_auto_welcome_section: 'Auto welcome',
  settings_battery_already_allowed: 'Battery protection is already allowed for Kestro',
  settings_battery_protection: 'Background battery protection',
  settings_battery_protection_subtitle:
    'Allow Kestro to keep the active room connected when the screen is off',
  settings_battery_request_failed: 'Could not open battery settings',
  settings_battery_request_opened: 'Confirm the Kestro battery exception in Android settings',
  settings_behavior: 'Behavior',
  settings_calls_section: 'Calls and phone state',
  settings_camera_permission: 'Camera permission',
  settings_camera_permission_subtitle: 'Required only when you start camera or a video call',
  settings_camera_ready: 'Camera access is ready',
  settings_color_picker_title: 'Choose text color (HSV)',
  settings_connection_permissions_section: 'Connection and permissions',
  settings_custom_color: 'Custom color',
  settings_deny_calls: 'Block incoming calls',
  settings_deny_calls_subtitle: 'Disable incoming calls inside the app',
  settings_deny_video_calls: 'Reject video calls only',
  settings_deny_video_calls_subtitle:
    'Keep voice calls available while rejecting incoming video calls',
  settings_display_section: 'Display and room behavior',
  settings_font_size: 'Font size',
  settings_general_section: 'General',
  settings_hide_chat_media: 'Hide chat media',
  settings_hide_chat_media_subtitle: 'Hide images, videos and VDD media inside the chat timeline',
  settings_hide_mic_controls_on_acquire: 'Hide microphone controls when going live',
  settings_hide_mic_controls_on_acquire_subtitle:
    'Keep the floating microphone controls closed when you take the microphone',
  settings_hide_profile_images: 'Hide profile images',
  settings_hide_profile_images_subtitle:
    'Use Kestro icons instead of profile photos in names and chat rows',
  settings_language_section: 'Choose language',
  settings_mention_notifications: 'Name mention alerts',
  settings_mention_notifications_subtitle:
    'Notify you when someone writes your name in public chat',
  settings_microphone_permission: 'Microphone permission',
  settings_microphone_permission_subtitle: 'Required only for room mic and voice/video calls',
  settings_microphone_ready: 'Microphone access is ready',
  settings_mute_name_mentions_subtitle: 'Your @name will not be highlighted',
  settings_open_battery_settings: 'Android battery settings',
  settings_open_battery_settings_subtitle: 'Review battery optimization settings manually',
  settings_other_reset_emojis: 'Reset emojis',
  settings_other_reset_emojis_hint: 'Reset the recent smiles row',
  settings_other_section: 'Other settings',
  settings_personal_subtitle: 'Appearance, privacy, audio and behavior',
  settings_personal_title: 'Personal settings',
  settings_preview_message: 'This is a preview of how you write in the room',
  settings_privacy: 'Privacy',
  settings_private_badges: 'Private unread badge',
  settings_private_badges_subtitle: 'Show the unread private-message counter',
  settings_private_messages_section: 'Private messages',
  settings_private_notifications: 'Private message notifications',
  settings_private_notifications_subtitle:
    'Show a device notification for private messages when needed',
  settings_private_sounds: 'Private message sound',
  settings_private_sounds_subtitle: 'Play the classic Kestro sound for private messages',
  settings_reset_confirm: 'Reset personal settings to the Kestro defaults?',
  settings_reset_done_message: 'All settings were restored to defaults',
  settings_reset_done_title: 'Settings reset',
  settings_room_sounds: 'Room sounds',
  settings_room_sounds_subtitle: 'Allow Kestro room alerts and classic room sounds',
  settings_room_wake_lock: 'Keep screen awake in rooms',
  settings_room_wake_lock_subtitle: 'Prevent screen sleep while a Kestro room is open',
  settings_saved_message: 'Settings saved successfully',
  settings_show_join_leave: 'Show join and leave lines',
  settings_show_join_leave_subtitle: 'Show room entry and exit system lines',
  settings_show_message_time: 'Show message time',
  settings_show_message_time_subtitle: 'Show timestamps on public and private messages',
  settings_show_system_messages: 'Show system messages',
  settings_show_system_messages_subtitle:
    'Show room/system notices while keeping essential welcome and clear events',
  settings_show_user_status: 'Show user status',
  settings_show_user_status_subtitle: 'Show the personal status line under names',
  settings_vibration: 'Vibration',
  settings_vibration_subtitle: 'Vibrate on enabled room alerts such as name mentions',
  settings_vip_entry_sound: 'VIP entry sound',
  settings_vip_entry_sound_subtitle: 'Play the classic alert for VIP entry effects',
  settings_welcome_message_hint: 'Write the welcome message here',
  settings_writing_hint: 'Your formatting is used with public and private room messages.',
  settings_writing_section: 'Writing',

  // system_
  system_executed_by: 'By @name',
  system_mic_time_expired_for: 'Microphone time ended for @name',
  system_mic_time_renewed_for: 'Microphone time renewed for @name',
  system_mic_time_unlimited_for: 'Microphone time opened for @name',

  // update_
  update_available_body: 'A newer Kestro version is available. Would you like to update now?',
  update_available_title: 'Update available',
  update_later: 'No, continue',
  update_now: 'Yes, update now',

  // users_
  users_count_label: 'Online now: @count',

  // waiting_
  waiting_approval_message:
    'Your entry request has been sent to the room moderators. Please wait for approval.',
  waiting_approval_title: 'Waiting for approval',

  // Single words and phrases
  Guest: 'Guest',
  'Logging in...': 'Logging in...',
  Login: 'Enter',
  Member: 'Member',
  Nickname: 'Nickname',
  'No Rooms Data': 'No Rooms Data',
  'Password name': 'Name password',
  'Password room': 'Room password',
  'Re Connect': 'Re-Connect',
  Registered: 'Registered',
  Required: 'Required',
  'Rooms ': 'Rooms ',
  'Too short': 'Too short',
  'Users ': 'Users ',
  ar: 'Arabic',
  cancel: 'Cancel',
  coins: 'coins',
  en: 'English',
  error: 'Error',
  fr: 'French',
  reconnect: 'Re-connect',
  reset: 'Reset',
  retrying: 'Reloading...',
  room: 'room',
  save: 'Save',
  users: 'Users',

  // Everything else, by first letter
  admin_alert_title: '.. Admin alert ..',

  cancel_entry: 'Cancel entry',
  connect_to_room: 'Entering room',
  connecting_to_room_message: 'Preparing your room entry now... You can cancel at any time.',

  development_version_label: 'Development version',

  enter_room: 'Enter',
  entry_failed: 'Entry failed',

  font_bold: 'Bold',
  font_italic: 'Italic',

  guest_kestro: 'Kestro Guest',

  ignored_user_msg: '@name was added to your ignored users',
  info_room_entry_request_sent:
    'The room is locked and your entry request has been sent to the moderators.',

  mention_user: 'Mention @name',
  messages_loaded_count: '@count messages loaded',

  notice_from_named: 'From @name',

  pick_text_color: 'Pick text color',

  reset_settings: 'Reset',
  retry_now: 'Retry now',

  searching_for_matches: 'Searching for matches: "@q"',
  secure_connection_failed: 'Unable to enter the room right now',
  stable_version_label: 'Stable version',

  unignored_user_msg: '@name is visible again',

  version_label: 'Version : @version',

  your_queue_turn: 'Your turn @position',
};

export type TranslationKey = keyof typeof en;
