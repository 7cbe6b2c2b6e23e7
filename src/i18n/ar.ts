/*
 * Holds the Arabic text for every translation key of the app. The keys are grouped by prefix,
 * followed by single words and phrases and then by the rest in alphabetical order. The set of keys
 * is defined in `en`, and only its type is imported, so this table doesn't load the English texts
 * at runtime. Each key has one string with no separate plural forms, so texts with a count must
 * read acceptably for any number; `door_requests_count`, for example, puts singular and plural
 * side by side.
 */
import type { TranslationKey } from './en';

export const ar: Record<TranslationKey, string> = {
  // account_
  account_server_authority_note:
    'الحساب والجلسات تُدار من خادم Kestro. أسماء الدردشة المحمية تُدار من أسمائي.',

  // app_
  app_biometric_disable_confirm: 'سيبقى PIN هو طريقة فتح Kestro على هذا الجهاز. هل تريد المتابعة؟',
  app_biometric_disabled_done: 'تم إلغاء فتح Kestro بالبصمة / الوجه',
  app_biometric_enable_reason: 'أكد هويتك لتفعيل فتح Kestro بالبصمة أو الوجه.',
  app_biometric_enabled_done: 'تم تفعيل فتح Kestro بالبصمة / الوجه',
  app_biometric_unlock_reason: 'أكد هويتك لفتح Kestro.',
  app_name: 'كيسترو شات',
  app_pin_disable_confirm:
    'سيتم فتح التطبيق مباشرة عند إعادة التشغيل طالما الجلسة فعالة. هل تريد المتابعة؟',
  app_pin_setup_desc: 'اختر رمزًا من 6 أرقام لحماية جلستك عند إعادة فتح Kestro.',
  app_unlock_title: 'افتح Kestro',

  // audio_
  audio_controls_subtitle: 'اختر مخرج الصوت وأعد مزامنة صوت الغرفة. • @mode',

  // camera_
  camera_audience_summary: '@viewers متصل • @requests طلب',
  camera_permission_required: 'يلزم السماح للتطبيق باستخدام الكاميرا أولاً',
  camera_watch_request_body: 'يريد @name مشاهدة الكاميرا.',

  // choose_
  choose_language_subtitle: 'سيتم حفظ اختيارك ويمكنك تغييره لاحقًا من الإعدادات الشخصية.',
  choose_language_title: 'اختر لغة التطبيق',

  // door_
  door_request_accepted: 'تم قبول طلب: @name',
  door_request_added: 'تمت إضافة طلب دخول جديد: @name',
  door_request_rejected: 'تم رفض طلب: @name',
  door_requests_count: '@count طلب/طلبات معلّقة',

  // edit_
  edit_profile_choose_background_count: 'اختر خلفية (@count)',
  edit_profile_photos_count: 'عدد الصور: @count',

  // emoji_
  emoji_classic_group_title: 'المجموعة الكلاسيكية @idx',
  emoji_recent_count: '@count حديث',

  // err_
  err_admin_password_wrong: 'كلمة مرور المشرف غير صحيحة',
  err_already_in_room: 'أنت موجود في هذه الغرفة',
  err_app_blocked: 'تم حظرك من استخدام التطبيق',
  err_country_banned: 'بلدك محظور من دخول هذه الغرفة',
  err_device_banned: 'هذا الجهاز أو السوفت وير محظور',
  err_device_bound_to_other: 'هذه العضوية مرتبطة بجهاز آخر.',
  err_device_first_visit: 'هذه زيارتك الأولى، يرجى المحاولة لاحقاً',
  err_device_pending_review: 'هذا الجهاز قيد المراجعة حالياً',
  err_device_rejected: 'تم رفض هذا الجهاز من الإدارة',
  err_first_time_retry: 'يبدو لنا أن هذه أول مرة لك، يرجى إعادة المحاولة بعد قليل',
  err_ip_blocked: 'عنوان IP هذا محظور',
  err_master_password_required: 'كلمة مرور الماستر مطلوبة.',
  err_name_active_elsewhere: 'هذا الاسم مستخدم حالياً من جهاز آخر.',
  err_name_deleted: 'تم حذف هذا الاسم من النظام',
  err_name_disabled: 'تم إيقاف هذا الاسم',
  err_name_expired: 'انتهت صلاحية هذا الاسم',
  err_name_invalid: 'يوجد خطأ في الاسم',
  err_name_not_found: 'لم يتم العثور على هذا الاسم المحمي.',
  err_name_password_invalid: 'كلمة مرور الاسم المحمي غير صحيحة.',
  err_name_password_required: 'هذا الاسم محمي، يرجى إدخال كلمة مرور الاسم.',
  err_name_protected: 'هذا الاسم محمي ومسجل لدينا',
  err_name_taken_in_room: 'هذا الاسم موجود داخل الغرفة',
  err_no_moderators_to_approve: 'لا يوجد مشرفون لقبول طلب دخولك',
  err_room_banned: 'أنت محظور في هذه الغرفة',
  err_room_entry_rejected: 'تم رفض دخولك إلى الغرفة',
  err_room_expired: 'انتهت صلاحية هذه الغرفة',
  err_room_full: 'الغرفة ممتلئة',
  err_room_kicked: 'تم إخراجك من الغرفة',
  err_room_locked: 'الغرفة مقفلة',
  err_room_password_wrong: 'كلمة مرور الغرفة غير صحيحة',
  err_session_replaced: 'تم تسجيل دخول هذا الاسم من جهاز آخر',
  err_update_required: 'يوجد إصدار جديد، يرجى التحديث للمتابعة',

  // game_
  game_jigsaw_win: 'أحسنت! أنهيت الأحجية في @moves حركة',
  game_maze_win: 'وصلت للنهاية في @moves خطوة',

  // gift_
  gift_sent_to_name: 'تم إرسال الهدية إلى @name',

  // mic_
  mic_mode: 'وضع المايك: @mode',
  mic_name: 'المايك: @name',
  mic_permission_required: 'يلزم السماح للتطبيق باستخدام المايك أولاً',
  mic_slot_position: 'المنفذ @slot من @total',
  mic_speakers_count: 'يوجد @count متحدث',

  // open_
  open_direct_message_with: 'افتح رسالة مباشرة مع @name.',
  open_my_kestro: 'فتح My Kestro',

  // otp_
  otp_account_auto_note: 'إذا لم يكن البريد مسجلًا، يتم إنشاء حساب Kestro بعد التحقق.',
  otp_sent_to: 'أرسلنا رمز الدخول إلى @email',

  // pm_
  pm_accept_all: 'قبول جميع الرسائل',
  pm_accept_all_subtitle: 'يمكن لأي شخص مراسلتك',
  pm_accept_staff: 'قبول فقط من الأعضاء والمشرفين',
  pm_accept_staff_subtitle: 'تقييد المرسلين لذوي الصلاحيات',
  pm_reject_all: 'رفض جميع الرسائل الخاصة',
  pm_reject_all_subtitle: 'لن تستقبل رسائل خاصة',

  // private_
  private_inbox_unread_count: '@count محادثة خاصة غير مقروءة',
  private_message_hint: 'رسالة خاصة إلى @name…',
  private_notice_hint: 'اكتب رسالة خاصة إلى @name...',
  private_notice_target: 'إرسال خاص إلى @name',

  // profile_
  profile_bio_default: 'مرحبًا بك في Kestro Chat — غرف وصوت وتفاعل وهوية أقوى ✨',
  profile_days_left: 'متبقّي @days يوم',
  profile_expired_days_ago: 'انتهى الاشتراك منذ @days يوم',
  profile_expiry_bad_format: 'تنسيق تاريخ غير معروف: @date',
  profile_expiry_warning_days: 'تحذير: متبقّي @days يوم',
  profile_no_stories: 'لا توجد ستوري بعد',
  profile_saved_title: 'تم',
  profile_stat_photos: 'الصور',
  profile_type_label: 'نوع الملف: @type',

  // public_
  public_alert_title: '.. تنبيه عام ..',

  // queue_
  queue_count_label: '@count بالطابور',
  queue_position_waiting: 'الدور @position • بانتظار موافقة المشرف',
  queue_turn_status: 'دورك @position',

  // rank_
  rank_label: 'الرتبة @rank',

  // report_
  report_on_user: 'بلاغ على @name: @text',

  // role_
  role_unknown: 'رتبة @rank',

  // room_
  room_actions_subtitle: 'إجراءات سريعة لهذه الغرفة ولجلستك الحالية. • @mode',
  room_connection_lost_reconnecting: 'تم قطع اتصالك، جاري محاولة إعادة الاتصال…',
  room_connection_lost_title: 'تم قطع الاتصال',
  room_default_title: 'غرفة كيسترو',
  room_entry_error_generic: 'تعذر إتمام الدخول إلى الغرفة حالياً',
  room_entry_error_timeout: 'انتهت مهلة الاتصال بالغرفة. حاول مرة أخرى.',
  room_entry_waiting_timeout: 'لم تتم الموافقة على طلب الدخول بعد. حاول مرة أخرى لاحقاً.',
  room_name_or_number_empty: 'الاسم أو رقم الغرفة فارغ',
  room_number: 'الغرفة #@room',
  room_reconnect_attempt: 'جاري محاولة إعادة الاتصال',
  room_reconnect_cancel: 'إلغاء الاتصال',
  room_reconnect_keep_session: 'نعيد الاتصال مع الحفاظ على جلسة الغرفة…',
  room_reconnect_trying: 'جاري محاولة إعادة الاتصال…',
  room_reconnected_notice: 'تم إعادة الاتصال',
  room_session_current_speaker: 'المتحدث الآن: @name',
  room_status_connected: 'متصل',
  room_status_connecting: 'جاري الاتصال',
  room_status_connection_issue: 'مشكلة اتصال',
  room_status_discovering: 'جاري الاكتشاف',
  room_status_idle: 'خامل',
  room_status_live: 'مباشر',
  room_status_reconnecting: 'إعادة الاتصال',
  room_status_syncing: 'جاري المزامنة',
  room_summary: 'الغرفة #@room • @count متصل • @mode',

  // send_
  send_vdd_to_name: 'إرسال إيموشن صوتي إلى @name',

  // server_
  server_name_selected: 'الاسم المحمي المحدد #@id',
  server_reply: 'رد السيرفر',

  // service_
  service_server_authority_note:
    'شراء الخدمات واعتمادها يتم من خادم Kestro فقط؛ لا يتم خصم أو منح أي خدمة محلياً.',

  // services_
  services_days_left: 'متبقّي @count يوم',
  services_server_note: 'هذه البيانات مباشرة من خادم Kestro والجداول الحقيقية وليست عدادات محلية.',

  // settings_
  settings_appearance: 'المظهر',
  settings_apply_color: 'تطبيق اللون',
  settings_audio: 'الصوت',
  settings_audio_default: 'الإعداد الافتراضي للنظام',
  settings_audio_default_subtitle: 'دع WebRTC والجهاز يختاران معالجة الصوت الطبيعية',
  settings_audio_music: 'وضع الموسيقى',
  settings_audio_music_subtitle: 'إبقاء إشارة المايك طبيعية بدون معالجة الكلام',
  settings_audio_processing_section: 'معالجة المايك',
  settings_audio_voice: 'وضع الصوت',
  settings_audio_voice_subtitle: 'إلغاء الصدى وتقليل الضجيج وضبط الكسب تلقائياً للكلام',
  settings_auto_accept_camera_watch: 'قبول مشاهدة الكاميرا تلقائياً',
  settings_auto_accept_camera_watch_subtitle:
    'قبول طلبات مشاهدة الكاميرا تلقائياً عندما تكون كاميرتك متاحة',
  settings_auto_scroll: 'متابعة الرسائل الجديدة تلقائياً',
  settings_auto_scroll_subtitle: 'التمرير تلقائياً فقط عندما تكون قريباً من أسفل المحادثة',
  settings_auto_welcome_enable: 'تفعيل الترحيب التلقائي',
  settings_auto_welcome_enable_subtitle: 'يتم لصق الاسم المنسوخ داخل الرسالة تلقائيًا',
  settings_auto_welcome_section: 'الترحيب التلقائي',
  settings_battery_already_allowed: 'حماية البطارية مسموحة لـ Kestro بالفعل',
  settings_battery_protection: 'حماية الاتصال في الخلفية',
  settings_battery_protection_subtitle: 'السماح لـ Kestro بإبقاء الغرفة متصلة عند إطفاء الشاشة',
  settings_battery_request_failed: 'تعذر فتح إعدادات البطارية',
  settings_battery_request_opened: 'أكد استثناء Kestro من تحسين البطارية في إعدادات أندرويد',
  settings_behavior: 'السلوك',
  settings_calls_section: 'المكالمات وحالة الهاتف',
  settings_camera_permission: 'صلاحية الكاميرا',
  settings_camera_permission_subtitle: 'مطلوبة فقط عند تشغيل الكاميرا أو مكالمة فيديو',
  settings_camera_ready: 'الوصول إلى الكاميرا جاهز',
  settings_color_picker_title: 'اختر لون النص (HSV)',
  settings_connection_permissions_section: 'الاتصال والصلاحيات',
  settings_custom_color: 'لون مخصص',
  settings_deny_calls: 'رفض استقبال المكالمات',
  settings_deny_calls_subtitle: 'إيقاف المكالمات الواردة داخل التطبيق',
  settings_deny_video_calls: 'رفض مكالمات الفيديو فقط',
  settings_deny_video_calls_subtitle: 'السماح بالمكالمات الصوتية ورفض مكالمات الفيديو الواردة',
  settings_display_section: 'العرض وسلوك الغرفة',
  settings_font_size: 'حجم الخط',
  settings_general_section: 'عام',
  settings_hide_chat_media: 'إخفاء وسائط الدردشة',
  settings_hide_chat_media_subtitle: 'إخفاء الصور والفيديو والإيموشنات الصوتية داخل الدردشة',
  settings_hide_mic_controls_on_acquire: 'إخفاء إعدادات المايك عند الصعود',
  settings_hide_mic_controls_on_acquire_subtitle:
    'عدم فتح لوحة إعدادات المايك العائمة تلقائياً عند الصعود على المايك',
  settings_hide_profile_images: 'إخفاء صور الملفات',
  settings_hide_profile_images_subtitle:
    'استخدام أيقونات Kestro بدلاً من صور الملفات في قائمة الأسماء والدردشة',
  settings_language_section: 'حدد لغة',
  settings_mention_notifications: 'تنبيه ذكر الاسم',
  settings_mention_notifications_subtitle: 'تنبيهك عندما يكتب مستخدم اسمك في النص العام',
  settings_microphone_permission: 'صلاحية الميكروفون',
  settings_microphone_permission_subtitle: 'مطلوبة فقط لمايك الغرفة والمكالمات الصوتية/المرئية',
  settings_microphone_ready: 'الوصول إلى الميكروفون جاهز',
  settings_mute_name_mentions_subtitle: 'لن يتم تمييز @اسمك',
  settings_open_battery_settings: 'إعدادات بطارية أندرويد',
  settings_open_battery_settings_subtitle: 'مراجعة إعدادات تحسين البطارية يدوياً',
  settings_other_reset_emojis: 'إعادة تصفير الابتسامات',
  settings_other_reset_emojis_hint: 'إعادة ضبط صف السمايلات الأخيرة',
  settings_other_section: 'إعدادات أخرى',
  settings_personal_subtitle: 'المظهر والخصوصية والصوت والسلوك',
  settings_personal_title: 'الإعدادات الشخصية',
  settings_preview_message: 'هذه معاينة لطريقة كتابتك في الغرفة',
  settings_privacy: 'الخصوصية',
  settings_private_badges: 'عداد الخاص',
  settings_private_badges_subtitle: 'إظهار عدد الرسائل الخاصة غير المقروءة',
  settings_private_messages_section: 'الرسائل الخاصة',
  settings_private_notifications: 'إشعارات الرسائل الخاصة',
  settings_private_notifications_subtitle: 'إظهار إشعار على الجهاز للرسائل الخاصة عند الحاجة',
  settings_private_sounds: 'صوت الرسالة الخاصة',
  settings_private_sounds_subtitle: 'تشغيل صوت Kestro القديم عند وصول رسالة خاصة',
  settings_reset_confirm: 'إعادة الإعدادات الشخصية إلى افتراضيات Kestro؟',
  settings_reset_done_message: 'رجعنا كل الإعدادات للوضع الافتراضي',
  settings_reset_done_title: 'تمت إعادة الضبط',
  settings_room_sounds: 'تنبيهات الغرفة',
  settings_room_sounds_subtitle: 'السماح بتنبيهات وأصوات Kestro داخل الغرفة',
  settings_room_wake_lock: 'إبقاء الشاشة فعالة داخل الغرفة',
  settings_room_wake_lock_subtitle: 'منع إطفاء الشاشة أثناء وجودك في غرفة Kestro',
  settings_saved_message: 'تم حفظ الإعدادات بنجاح',
  settings_show_join_leave: 'إظهار رسائل الانضمام والمغادرة',
  settings_show_join_leave_subtitle: 'إظهار أسطر دخول وخروج المستخدمين من الغرفة',
  settings_show_message_time: 'إظهار وقت الرسالة',
  settings_show_message_time_subtitle: 'إظهار الوقت في رسائل العام والخاص',
  settings_show_system_messages: 'إظهار رسائل النظام',
  settings_show_system_messages_subtitle:
    'إظهار تنبيهات الغرفة والنظام مع إبقاء الترحيب والمسح الأساسيين',
  settings_show_user_status: 'إظهار حالة المستخدم',
  settings_show_user_status_subtitle: 'إظهار سطر الحالة الشخصية تحت الاسم',
  settings_vibration: 'الاهتزاز',
  settings_vibration_subtitle: 'الاهتزاز عند تنبيهات الغرفة المفعلة مثل ذكر اسمك',
  settings_vip_entry_sound: 'صوت دخول الملف المميز',
  settings_vip_entry_sound_subtitle: 'تشغيل التنبيه الأصلي عند ظهور تأثير دخول مميز',
  settings_welcome_message_hint: 'اكتب رسالة الترحيب هنا',
  settings_writing_hint: 'يظهر تنسيقك مع رسائلك العامة والخاصة مثل Kestro القديم.',
  settings_writing_section: 'الكتابة',

  // system_
  system_executed_by: 'بواسطة @name',
  system_mic_time_expired_for: 'انتهى وقت المايك لـ @name',
  system_mic_time_renewed_for: 'تم تجديد وقت المايك لـ @name',
  system_mic_time_unlimited_for: 'تم فتح وقت المايك لـ @name',

  // update_
  update_available_body: 'يتوفر إصدار أحدث من Kestro. هل ترغب بتحديث الإصدار الآن؟',
  update_available_title: 'يتوفر تحديث جديد',
  update_later: 'لا، متابعة',
  update_now: 'نعم، تحديث الآن',

  // users_
  users_count_label: 'المتصلون الآن: @count',

  // waiting_
  waiting_approval_message: 'تم إرسال طلب دخولك إلى مشرفي الغرفة. يرجى الانتظار حتى تتم الموافقة.',
  waiting_approval_title: 'بانتظار الموافقة',

  // Single words and phrases
  Guest: 'زائر',
  'Logging in...': 'جاري الدخول...',
  Login: 'دخول',
  Member: 'عضو',
  Nickname: 'الاسم المستعار',
  'No Rooms Data': 'لا يوجد بيانات غرف',
  'Password name': 'كلمة سر الاسم',
  'Password room': 'كلمة سر الغرفة',
  'Re Connect': 'إعادة الاتصال',
  Registered: 'مسجل',
  Required: 'مطلوب',
  'Rooms ': 'الغرف ',
  'Too short': 'قصير جدًا',
  'Users ': 'المستخدمون ',
  ar: 'العربية',
  cancel: 'إلغاء',
  coins: 'عملة',
  en: 'الإنجليزية',
  error: 'خطأ',
  fr: 'الفرنسية',
  reconnect: 'إعادة الاتصال',
  reset: 'إعادة ضبط',
  retrying: 'جاري إعادة التحميل...',
  room: 'الغرفة',
  save: 'حفظ',
  users: 'المستخدمون',

  // Everything else, by first letter
  admin_alert_title: '.. تنبيه للمشرفين ..',

  cancel_entry: 'إلغاء الدخول',
  connect_to_room: 'جاري الدخول',
  connecting_to_room_message: 'يتم الآن تجهيز الدخول إلى الغرفة... يمكنك الإلغاء في أي وقت.',

  development_version_label: 'إصدار التطوير',

  enter_room: 'دخول',
  entry_failed: 'تعذر الدخول',

  font_bold: 'عريض',
  font_italic: 'مائل',

  guest_kestro: 'ضيف Kestro',

  ignored_user_msg: 'تمت إضافة @name إلى قائمة التجاهل',
  info_room_entry_request_sent: 'الغرفة مقفلة وتم إرسال طلب دخولك إلى المشرفين.',

  mention_user: 'مناداة @name',
  messages_loaded_count: 'تم تحميل @count رسالة',

  notice_from_named: 'من @name',

  pick_text_color: 'اختيار لون النص',

  reset_settings: 'إعادة الضبط',
  retry_now: 'إعادة المحاولة',

  searching_for_matches: 'جاري البحث عن مطابقين: "@q"',
  secure_connection_failed: 'تعذر إتمام الدخول إلى الغرفة حالياً',
  stable_version_label: 'الإصدار المستقر',

  unignored_user_msg: 'أصبح @name ظاهراً من جديد',

  version_label: 'الإصدار : @version',

  your_queue_turn: 'ترتيبك @position',
};
