export const en = {
  // account_
  account_coming_soon: 'This feature is coming soon',
  account_created_signed_in: 'Your account was created and you are signed in',
  account_disabled: 'This account is disabled',
  account_identity_note: 'This is your account identity. It is separate from your names in rooms.',
  account_information: 'Account information',
  account_my_rooms: 'My rooms',
  account_my_roots: 'My roots',
  account_name: 'Account name',
  account_payment: 'Payment',
  account_server_authority_note:
    'Your account and sessions are managed by the Kestro server. Protected chat names are managed under My Names.',
  account_services: 'My services',
  account_sessions: 'Devices and sessions',

  // app_
  app_biometric_auth_failed: 'Biometric check failed',
  app_biometric_disable: 'Turn off biometric unlock',
  app_biometric_disable_confirm:
    'Your 6-digit PIN will remain the unlock method on this device. Continue?',
  app_biometric_disabled_done: 'Biometric unlock disabled',
  app_biometric_enable_reason: 'Confirm your identity to enable biometric unlock for Kestro.',
  app_biometric_enabled_done: 'Biometric unlock enabled',
  app_biometric_enabled_label: 'Biometric unlock is on',
  app_biometric_not_available:
    'No enrolled fingerprint or face authentication is available on this device.',
  app_biometric_setup: 'Turn on biometric unlock',
  app_biometric_unlock: 'Unlock with fingerprint or face',
  app_biometric_unlock_reason: 'Confirm your identity to unlock Kestro.',
  app_exit_confirm: 'Yes, exit',
  app_exit_message: 'Do you want to exit the app?',
  app_exit_title: 'Confirm exit',
  app_name: 'Kestro Chat',
  app_pin_change: 'Change PIN',
  app_pin_confirm: 'Confirm PIN',
  app_pin_disable: 'Turn off app PIN',
  app_pin_disable_confirm:
    'Kestro will open directly after restart while your session is active. Continue?',
  app_pin_disabled_done: 'App PIN turned off',
  app_pin_enabled_done: 'App PIN turned on',
  app_pin_enabled_label: 'App PIN is on',
  app_pin_mismatch: 'The two PINs do not match',
  app_pin_new: 'New PIN',
  app_pin_setup: 'Enable app PIN',
  app_pin_setup_desc: 'Choose a 6-digit PIN to protect your session when Kestro is reopened.',
  app_pin_six_digits: 'The PIN must be 6 digits',
  app_unlock_biometric_or_pin: 'Use your fingerprint, face or PIN to continue.',
  app_unlock_guest_desc: 'The local account session and PIN lock will be removed from this device.',
  app_unlock_guest_title: 'Continue as guest?',
  app_unlock_subtitle: 'Enter your 6-digit PIN to continue.',
  app_unlock_title: 'Unlock Kestro',
  app_unlock_wrong_pin: 'Wrong PIN',

  // audio_
  audio_controls: 'Audio controls',
  audio_controls_subtitle: 'Choose output route and resync room voice. • @mode',
  audio_mode: 'Audio mode',
  audio_mute: 'Mute sound',
  audio_muted_short: 'Sound muted',
  audio_unmuted_short: 'Sound on',

  // call_
  call_active: 'Connected',
  call_camera_off: 'Turn camera off',
  call_camera_on: 'Turn camera on',
  call_connecting: 'Connecting…',
  call_end: 'End',
  call_maximize: 'Expand call',
  call_media_permission_required: 'Please allow microphone/camera access to continue the call',
  call_mic: 'Mic',
  call_minimize: 'Minimize call',
  call_muted: 'Muted',
  call_reconnecting: 'Reconnecting call…',
  call_ringing: 'Ringing…',
  call_screen_share: 'Share screen',
  call_silent: 'Silent',
  call_sound: 'Sound',
  call_start_failed: 'Could not start the call',
  call_stop_screen_share: 'Stop sharing',
  call_switch_camera: 'Switch camera',

  // camera_
  camera_accept: 'Accept',
  camera_action_failed: 'Camera action failed over V2',
  camera_admins_only: 'Camera for moderators only',
  camera_admins_only_msg: 'Camera is available for moderators only',
  camera_audience_empty: 'No viewers or pending requests right now',
  camera_audience_summary: '@viewers connected • @requests requests',
  camera_audience_title: 'Camera viewers',
  camera_available: 'Camera available',
  camera_blocked: 'Camera blocked',
  camera_connecting: 'Connecting video…',
  camera_controls: 'Camera controls',
  camera_default_size: 'Default size',
  camera_diagnostics: 'Camera diagnostics',
  camera_diagnostics_copied: 'Camera diagnostics copied',
  camera_diagnostics_subtitle: 'Copy the camera state to send to support',
  camera_disabled: 'Camera disabled',
  camera_disabled_owner_only: 'Camera is disabled except for owner 10',
  camera_drag_hint: 'Drag header to move',
  camera_enabled: 'Camera enabled',
  camera_enabled_short: 'Camera on',
  camera_is_off: 'Camera is off',
  camera_live_member: 'Camera is currently live for this member.',
  camera_maximized: 'Maximized',
  camera_members_and_admins: 'Camera for members and moderators',
  camera_members_only: 'Camera is available for members and moderators only',
  camera_mute: 'Stop camera',
  camera_muted_short: 'Camera blocked',
  camera_no_permission: 'You do not have permission to use the camera',
  camera_off_member: 'There is no active camera for this member right now.',
  camera_off_short: 'Camera off',
  camera_on_short: 'Camera on',
  camera_owner_hidden_hint: 'Your camera is on, but others cannot see it',
  camera_owner_private: 'Your camera is private',
  camera_pending_requests: 'Pending requests',
  camera_permission_ok: 'Camera access is allowed',
  camera_permission_required: 'Please allow camera access first',
  camera_public_visible_hint: 'Others can see your live camera state now',
  camera_reject: 'Reject',
  camera_remove_viewer: 'Remove',
  camera_request_wants_watch: 'Wants to watch your camera',
  camera_requests: 'requests',
  camera_requires_rank1: 'Requires rank 1 or above',
  camera_requires_rank2: 'Requires rank 2 or above',
  camera_state: 'Camera state',
  camera_stopped: 'Camera stopped',
  camera_unavailable: 'Camera unavailable',
  camera_unmuted_short: 'Camera allowed',
  camera_viewers_now: 'watching',
  camera_viewing_now: 'Watching now',
  camera_watch_live: 'Live viewing',
  camera_watch_request_accepted: 'Camera watch accepted',
  camera_watch_request_body: '@name wants to watch the camera.',
  camera_watch_request_closed: 'Camera watch closed',
  camera_watch_request_pending: 'Camera request sent',
  camera_watch_request_rejected: 'Camera watch rejected',
  camera_watch_request_title: 'Camera watch request',

  // choose_
  choose_language_continue: 'Continue',
  choose_language_subtitle:
    'Your choice will be saved and can be changed later from personal settings.',
  choose_language_title: 'Choose app language',
  choose_server_name: 'Choose a protected name from my account',
  choose_start_mode: 'Choose how to start',

  // close_
  close_camera_panel: 'Close camera panel',
  close_camera_panel_keep_running: 'Close the panel and keep the camera on',
  close_camera_panel_subtitle: 'Hide the camera panel in the room',
  close_camera_watch: 'Close watch',
  close_private_session: 'Close this private conversation',

  // copy_
  copy_moderation_snapshot: 'Copy moderation summary',
  copy_name: 'Copy name',
  copy_room_number: 'Copy room number',
  copy_room_number_subtitle: 'Copy the number to share it with others',
  copy_text: 'Copy text',

  // door_
  door_request_accepted: 'Accepted @name',
  door_request_added: 'New door request from @name',
  door_request_expired: 'The door request expired or is no longer valid',
  door_request_rejected: 'Rejected @name',
  door_requests: 'Door requests',
  door_requests_count: '@count pending request(s)',
  door_requests_empty: 'No pending door requests right now.',
  door_requests_subtitle: 'Approve or reject pending room-entry requests.',

  // drawer_
  drawer_about_us: 'About us',
  drawer_logout: 'Exit',
  drawer_personal_settings: 'Personal settings',
  drawer_refresh_done: 'Room list refreshed',
  drawer_refresh_missing: 'Rooms screen is not loaded yet',
  drawer_refresh_rooms: 'Refresh room list',
  drawer_search_room: 'Search for a room',

  // edit_
  edit_profile: 'Edit profile',
  edit_profile_add_moment: 'Add moment',
  edit_profile_add_photo: 'Add photo',
  edit_profile_add_story: 'Add story',
  edit_profile_background_title: 'Background',
  edit_profile_background_upload_limit: 'Background upload is available for Vip_Gold and above',
  edit_profile_change_avatar: 'Change profile photo',
  edit_profile_change_cover: 'Change cover photo',
  edit_profile_choose_background_count: 'Choose background (@count)',
  edit_profile_choose_image: 'Choose image',
  edit_profile_edit: 'Edit',
  edit_profile_entry_fx_hint:
    'Choose one effect only. Your choice will be saved when you tap "Save".',
  edit_profile_entry_fx_title: 'Premium entry',
  edit_profile_moment_text_optional: 'Moment text (optional)',
  edit_profile_my_moments: 'My moments',
  edit_profile_no_active_story: 'No active story',
  edit_profile_no_background: 'No background selected',
  edit_profile_no_image_selected: 'No image selected',
  edit_profile_photos_count: 'Photos: @count',
  edit_profile_pick_background: 'Choose background',
  edit_profile_publish_moment: 'Publish moment',
  edit_profile_publish_story: 'Publish story',
  edit_profile_remove_avatar: 'Remove profile photo',
  edit_profile_remove_cover: 'Remove cover photo',
  edit_profile_save_hint: 'Tap save below to apply your changes',
  edit_profile_story_24h: 'Stories within 24 hours',
  edit_profile_story_caption_optional: 'Caption (optional)',
  edit_profile_title: 'Edit profile',
  edit_profile_upload_background: 'Upload background',

  // emoji_
  emoji_assetless_notice: 'Emoji groups could not be loaded right now.',
  emoji_classic_group_hint: 'Tap a smile to add it to your message',
  emoji_classic_group_title: 'Classic group @idx',
  emoji_classic_hint: 'Classic animated smiles',
  emoji_group_empty: 'No emoji in this group',
  emoji_recent_clear: 'Clear recent',
  emoji_recent_count: '@count recent',
  emoji_recent_tab: 'Recent',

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

  // files_
  files_type_badge_1: 'Registered',
  files_type_badge_2: 'VIP',
  files_type_badge_3: 'VIP Bronze',
  files_type_badge_4: 'VIP Silver',
  files_type_badge_5: 'VIP Gold',
  files_type_badge_6: 'VIP Diamond',
  files_type_badge_7: 'VIP Owner',

  // game_
  game_column_full: 'This column is full',
  game_connect4_hint:
    'Drop the block into the right column. Any 3 or more matching colors disappear horizontally or vertically.',
  game_jigsaw_hint:
    'Arrange the numbers from 1 to 8 and leave the empty tile at the end of the grid.',
  game_jigsaw_win: 'Great! You solved the puzzle in @moves moves',
  game_maze_hint: 'Move until you reach the green flag while avoiding the dark walls.',
  game_maze_win: 'You reached the goal in @moves steps',

  // gift_
  gift_notice_label: 'Gift',
  gift_open_private_first: 'Open a private chat with a registered name first',
  gift_pending: 'Sending the gift…',
  gift_sent_to_name: 'Gift sent to @name',
  gift_v2_hint: 'Sends the gift through the V2 room event system.',

  // google_
  google_signin_deferred: 'Google sign-in is currently deferred and will return later.',
  google_signin_failed: 'Google sign-in failed',
  google_signin_later: 'Google sign-in will be available later',
  google_signin_not_configured: 'Google sign-in is not available right now',
  google_signin_platform_unsupported: 'Google sign-in is not supported on this device',
  google_signin_success: 'Signed in with Google',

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

/**
 * The union of the literal key names above, so adding an entry extends it, and renaming or
 * removing one turns typed uses of the old key into compile errors. This works because `en` has no
 * type annotation: declaring it as `Record<string, string>` would widen the union to any string
 * and misspelt keys would pass. 'Rooms ' is accepted but 'Rooms' is not, as the trailing space
 * counts. Only the keys are literal; the values have the type `string`, so the type says nothing
 * about the @ words a text contains.
 */
export type TranslationKey = keyof typeof en;
