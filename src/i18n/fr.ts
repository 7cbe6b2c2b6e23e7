import type { TranslationKey } from './en';

/** Without a French text: French readers get the English one. */
type Untranslated = 'err_name_deleted' | 'err_name_disabled';

export const fr: Record<Exclude<TranslationKey, Untranslated>, string> = {
  // account_
  account_server_authority_note:
    'Le compte et les sessions sont gérés par le serveur Kestro. Les noms de chat protégés sont gérés dans Mes noms.',

  // app_
  app_biometric_disable_confirm:
    'Le PIN à 6 chiffres restera la méthode de déverrouillage sur cet appareil. Continuer ?',
  app_biometric_disabled_done: 'Déverrouillage biométrique désactivé',
  app_biometric_enable_reason:
    'Confirmez votre identité pour activer le déverrouillage biométrique de Kestro.',
  app_biometric_enabled_done: 'Déverrouillage biométrique activé',
  app_biometric_unlock_reason: 'Confirmez votre identité pour déverrouiller Kestro.',
  app_name: 'Kestro Chat',
  app_pin_disable_confirm:
    'Kestro s’ouvrira directement après redémarrage tant que la session est active. Continuer ?',
  app_pin_setup_desc:
    'Choisissez un PIN à 6 chiffres pour protéger votre session lors de la réouverture de Kestro.',
  app_unlock_title: 'Déverrouiller Kestro',

  // audio_
  audio_controls_subtitle: 'Choisissez la sortie audio et resynchronisez la voix du salon. • @mode',

  // camera_
  camera_audience_summary: '@viewers connectés • @requests demandes',
  camera_permission_required: "Veuillez d'abord autoriser l'accès à la caméra",
  camera_watch_request_body: '@name veut voir la caméra.',

  // choose_
  choose_language_subtitle:
    'Votre choix sera enregistré et pourra être modifié plus tard dans les paramètres personnels.',
  choose_language_title: 'Choisissez la langue de l’application',

  // door_
  door_request_accepted: 'Demande acceptée : @name',
  door_request_added: 'Nouvelle demande de @name',
  door_request_rejected: 'Demande refusée : @name',
  door_requests_count: '@count demande(s) en attente',

  // edit_
  edit_profile_choose_background_count: 'Choisir un arrière-plan (@count)',
  edit_profile_photos_count: 'Photos : @count',

  // emoji_
  emoji_classic_group_title: 'Groupe classique @idx',
  emoji_recent_count: '@count récents',

  // err_
  err_admin_password_wrong: 'Le mot de passe administrateur est incorrect',
  err_already_in_room: 'Vous êtes déjà dans cette salle',
  err_app_blocked: 'Vous avez été bloqué de l’utilisation de l’application',
  err_country_banned: 'Votre pays est interdit d’entrée dans cette salle',
  err_device_banned: 'Cet appareil ou ce logiciel est bloqué',
  err_device_bound_to_other: 'Cette adhésion est liée à un autre appareil.',
  err_device_first_visit: "C'est votre première visite, veuillez réessayer plus tard",
  err_device_pending_review: 'Cet appareil est actuellement en cours de vérification',
  err_device_rejected: 'Cet appareil a été refusé par la modération',
  err_first_time_retry:
    'Cher utilisateur, il semble que ce soit votre première entrée. Veuillez réessayer bientôt',
  err_ip_blocked: 'Cette adresse IP est bloquée',
  err_master_password_required: 'Le mot de passe master est requis.',
  err_name_active_elsewhere: 'Ce nom est actuellement connecté depuis un autre appareil.',
  err_name_expired: 'Ce nom protégé a expiré.',
  err_name_invalid: 'Il y a une erreur dans le nom',
  err_name_not_found: 'Nom protégé introuvable.',
  err_name_password_invalid: 'Le mot de passe du nom protégé est incorrect.',
  err_name_password_required: 'Ce nom est protégé. Veuillez saisir le mot de passe du nom.',
  err_name_protected: 'Ce nom est protégé et enregistré chez nous',
  err_name_taken_in_room: 'Ce nom est déjà dans la salle',
  err_no_moderators_to_approve:
    'Aucun modérateur n’est disponible pour approuver votre demande d’entrée',
  err_room_banned: 'Vous êtes banni dans cette salle',
  err_room_entry_rejected: "Votre demande d'entrée dans la salle a été refusée",
  err_room_expired: 'Cette salle a expiré',
  err_room_full: 'La salle est pleine',
  err_room_kicked: 'Vous avez été retiré de la salle',
  err_room_locked: 'La salle est verrouillée',
  err_room_password_wrong: 'Le mot de passe de la salle est incorrect',
  err_session_replaced: 'Ce nom a été connecté depuis un autre appareil',
  err_update_required: 'Une nouvelle version est disponible, veuillez mettre à jour pour continuer',

  // game_
  game_jigsaw_win: 'Bravo ! Vous avez terminé le puzzle en @moves coups',
  game_maze_win: "Vous avez atteint l'arrivée en @moves pas",

  // gift_
  gift_sent_to_name: 'Cadeau envoyé à @name',

  // mic_
  mic_mode: 'Mode micro : @mode',
  mic_name: 'Micro : @name',
  mic_permission_required: "Veuillez d'abord autoriser l'accès au microphone",
  mic_slot_position: 'Canal @slot sur @total',
  mic_speakers_count: '@count intervenants actifs',

  // open_
  open_direct_message_with: 'Ouvrir un message direct avec @name.',
  open_my_kestro: 'Ouvrir My Kestro',

  // otp_
  otp_account_auto_note: 'Si l’e-mail est nouveau, un compte Kestro est créé après vérification.',
  otp_sent_to: 'Nous avons envoyé un code à @email',

  // pm_
  pm_accept_all: 'Accepter tous les messages',
  pm_accept_all_subtitle: 'Tout le monde peut vous écrire',
  pm_accept_staff: 'Accepter uniquement les membres et modérateurs',
  pm_accept_staff_subtitle: 'Limiter les expéditeurs aux utilisateurs autorisés',
  pm_reject_all: 'Refuser tous les messages privés',
  pm_reject_all_subtitle: 'Vous ne recevrez pas de messages privés',

  // private_
  private_inbox_unread_count: '@count conversations privées non lues',
  private_message_hint: 'Message privé à @name…',
  private_notice_hint: 'Écrivez une note privée à @name...',
  private_notice_target: 'Envoyer en privé à @name',

  // profile_
  profile_bio_default:
    'Bienvenue sur Kestro Chat — salons, voix, interaction et une identité plus forte ✨',
  profile_days_left: '@days jours restants',
  profile_expired_days_ago: 'Expiré depuis @days jours',
  profile_expiry_bad_format: 'Format de date inconnu : @date',
  profile_expiry_warning_days: 'Alerte : @days jours restants',
  profile_no_stories: 'Aucune story pour le moment',
  profile_saved_title: 'Terminé',
  profile_stat_photos: 'Photos',
  profile_type_label: 'Type de profil : @type',

  // public_
  public_alert_title: '.. Alerte publique ..',

  // queue_
  queue_count_label: '@count en file',
  queue_position_waiting: 'Position @position • en attente de validation du modérateur',
  queue_turn_status: 'Votre tour est @position',

  // rank_
  rank_label: 'Rang @rank',

  // report_
  report_on_user: 'Signalement sur @name : @text',

  // role_
  role_unknown: 'Rang @rank',

  // room_
  room_actions_subtitle: 'Actions rapides pour ce salon et votre session actuelle. • @mode',
  room_connection_lost_reconnecting: 'Votre connexion a été interrompue. Tentative de reconnexion…',
  room_connection_lost_title: 'Connexion interrompue',
  room_default_title: 'Salon Kestro',
  room_entry_error_generic: 'Impossible d’entrer dans la salle pour le moment',
  room_entry_error_timeout: 'Le délai de connexion à la salle a expiré. Veuillez réessayer.',
  room_entry_waiting_timeout:
    "Votre demande d'entrée n'a pas encore été approuvée. Veuillez réessayer plus tard.",
  room_name_or_number_empty: 'Le nom ou le numéro du salon est vide',
  room_number: 'Salon #@room',
  room_reconnect_attempt: 'Tentative de reconnexion',
  room_reconnect_cancel: 'Annuler la connexion',
  room_reconnect_keep_session: 'Reconnexion en conservant votre session de salon…',
  room_reconnect_trying: 'Tentative de reconnexion…',
  room_reconnected_notice: 'Reconnecté',
  room_session_current_speaker: 'Intervenant actuel : @name',
  room_status_connected: 'Connecté',
  room_status_connecting: 'Connexion',
  room_status_connection_issue: 'Problème de connexion',
  room_status_discovering: 'Découverte',
  room_status_idle: 'Inactif',
  room_status_live: 'En direct',
  room_status_reconnecting: 'Reconnexion',
  room_status_syncing: 'Synchronisation',
  room_summary: 'Salon #@room • @count en ligne • @mode',

  // send_
  send_vdd_to_name: 'Envoyer un Emoji audio à @name',

  // server_
  server_name_selected: 'Nom protégé sélectionné #@id',
  server_reply: 'Réponse du serveur',

  // service_
  service_server_authority_note:
    'Les achats et l’activation des services sont autorisés uniquement par le serveur Kestro ; rien n’est débité ou accordé localement.',

  // services_
  services_days_left: 'Encore @count jours',
  services_server_note:
    'Ces données proviennent directement du serveur Kestro et des tables réelles, pas de compteurs locaux.',

  // settings_
  settings_appearance: 'Apparence',
  settings_apply_color: 'Appliquer la couleur',
  settings_audio: 'Audio',
  settings_audio_default: 'Réglage système par défaut',
  settings_audio_default_subtitle:
    'Laisser WebRTC et l’appareil choisir le traitement audio normal',
  settings_audio_music: 'Mode musique',
  settings_audio_music_subtitle: 'Conserver le signal du micro naturel sans traitement vocal',
  settings_audio_processing_section: 'Traitement du microphone',
  settings_audio_voice: 'Mode voix',
  settings_audio_voice_subtitle:
    'Annulation d’écho, réduction du bruit et gain automatique pour la parole',
  settings_auto_accept_camera_watch: 'Accepter automatiquement le visionnage caméra',
  settings_auto_accept_camera_watch_subtitle:
    'Accepter automatiquement les demandes de visionnage lorsque votre caméra est disponible',
  settings_auto_scroll: 'Suivre automatiquement les nouveaux messages',
  settings_auto_scroll_subtitle:
    'Faire défiler seulement si vous êtes déjà près du bas de la conversation',
  settings_auto_welcome_enable: 'Activer l’accueil automatique',
  settings_auto_welcome_enable_subtitle:
    'Coller automatiquement le nom copié dans le message d’accueil',
  settings_auto_welcome_section: 'Accueil automatique',
  settings_battery_already_allowed: 'La protection batterie est déjà autorisée pour Kestro',
  settings_battery_protection: 'Protection batterie en arrière-plan',
  settings_battery_protection_subtitle:
    'Permettre à Kestro de garder le salon connecté lorsque l’écran est éteint',
  settings_battery_request_failed: 'Impossible d’ouvrir les paramètres batterie',
  settings_battery_request_opened:
    'Confirmez l’exception batterie Kestro dans les paramètres Android',
  settings_behavior: 'Comportement',
  settings_calls_section: 'Appels et état du téléphone',
  settings_camera_permission: 'Autorisation caméra',
  settings_camera_permission_subtitle:
    'Requise uniquement pour démarrer la caméra ou un appel vidéo',
  settings_camera_ready: 'Accès caméra prêt',
  settings_color_picker_title: 'Choisissez la couleur du texte (HSV)',
  settings_connection_permissions_section: 'Connexion et autorisations',
  settings_custom_color: 'Couleur personnalisée',
  settings_deny_calls: 'Refuser les appels entrants',
  settings_deny_calls_subtitle: 'Désactiver les appels entrants dans l’application',
  settings_deny_video_calls: 'Refuser uniquement les appels vidéo',
  settings_deny_video_calls_subtitle:
    'Autoriser les appels audio tout en refusant les appels vidéo entrants',
  settings_display_section: 'Affichage et comportement du salon',
  settings_font_size: 'Taille du texte',
  settings_general_section: 'Général',
  settings_hide_chat_media: 'Masquer les médias du chat',
  settings_hide_chat_media_subtitle:
    'Masquer images, vidéos et médias VDD dans la chronologie du chat',
  settings_hide_mic_controls_on_acquire: 'Masquer les réglages du micro à la prise de parole',
  settings_hide_mic_controls_on_acquire_subtitle:
    'Ne pas ouvrir automatiquement les réglages flottants lorsque vous prenez le micro',
  settings_hide_profile_images: 'Masquer les photos de profil',
  settings_hide_profile_images_subtitle:
    'Utiliser les icônes Kestro au lieu des photos dans les noms et messages',
  settings_language_section: 'Choisir la langue',
  settings_mention_notifications: 'Alertes de mention du nom',
  settings_mention_notifications_subtitle:
    'Vous avertir lorsque quelqu’un écrit votre nom dans le chat public',
  settings_microphone_permission: 'Autorisation microphone',
  settings_microphone_permission_subtitle:
    'Requise uniquement pour le micro du salon et les appels audio/vidéo',
  settings_microphone_ready: 'Accès microphone prêt',
  settings_mute_name_mentions_subtitle: 'Votre @nom ne sera pas mis en évidence',
  settings_open_battery_settings: 'Paramètres batterie Android',
  settings_open_battery_settings_subtitle:
    'Vérifier manuellement les paramètres d’optimisation batterie',
  settings_other_reset_emojis: 'Réinitialiser les emojis',
  settings_other_reset_emojis_hint: 'Réinitialiser la rangée des émoticônes récentes',
  settings_other_section: 'Autres paramètres',
  settings_personal_subtitle: 'Apparence, confidentialité, audio et comportement',
  settings_personal_title: 'Paramètres personnels',
  settings_preview_message: 'Aperçu de votre écriture dans le salon',
  settings_privacy: 'Confidentialité',
  settings_private_badges: 'Badge des privés non lus',
  settings_private_badges_subtitle: 'Afficher le compteur des messages privés non lus',
  settings_private_messages_section: 'Messages privés',
  settings_private_notifications: 'Notifications des messages privés',
  settings_private_notifications_subtitle:
    'Afficher une notification appareil pour les messages privés si nécessaire',
  settings_private_sounds: 'Son des messages privés',
  settings_private_sounds_subtitle: 'Jouer le son classique Kestro pour les messages privés',
  settings_reset_confirm: 'Réinitialiser les paramètres personnels aux valeurs Kestro par défaut ?',
  settings_reset_done_message: 'Tous les paramètres ont été restaurés par défaut',
  settings_reset_done_title: 'Paramètres réinitialisés',
  settings_room_sounds: 'Sons du salon',
  settings_room_sounds_subtitle: 'Autoriser les alertes et sons classiques Kestro dans le salon',
  settings_room_wake_lock: 'Garder l’écran actif dans les salons',
  settings_room_wake_lock_subtitle: 'Empêcher la mise en veille de l’écran dans un salon Kestro',
  settings_saved_message: 'Paramètres enregistrés avec succès',
  settings_show_join_leave: 'Afficher les lignes d’entrée et de sortie',
  settings_show_join_leave_subtitle: 'Afficher les messages système d’entrée et de sortie du salon',
  settings_show_message_time: 'Afficher l’heure des messages',
  settings_show_message_time_subtitle: 'Afficher l’heure des messages publics et privés',
  settings_show_system_messages: 'Afficher les messages système',
  settings_show_system_messages_subtitle:
    'Afficher les alertes salon/système tout en gardant l’accueil et l’effacement essentiels',
  settings_show_user_status: 'Afficher le statut utilisateur',
  settings_show_user_status_subtitle: 'Afficher la ligne de statut personnel sous les noms',
  settings_vibration: 'Vibration',
  settings_vibration_subtitle: 'Vibrer pour les alertes activées, comme les mentions de votre nom',
  settings_vip_entry_sound: 'Son d’entrée VIP',
  settings_vip_entry_sound_subtitle: 'Jouer l’alerte classique pour les effets d’entrée VIP',
  settings_welcome_message_hint: 'Écrivez le message d’accueil ici',
  settings_writing_hint: 'Votre mise en forme est utilisée dans les messages publics et privés.',
  settings_writing_section: 'Écriture',

  // system_
  system_executed_by: 'Par @name',
  system_mic_time_expired_for: 'Temps du micro terminé pour @name',
  system_mic_time_renewed_for: 'Temps du micro renouvelé pour @name',
  system_mic_time_unlimited_for: 'Temps du micro ouvert pour @name',

  // update_
  update_available_body:
    'Une version plus récente de Kestro est disponible. Voulez-vous la mettre à jour maintenant ?',
  update_available_title: 'Mise à jour disponible',
  update_later: 'Non, continuer',
  update_now: 'Oui, mettre à jour',

  // users_
  users_count_label: 'En ligne : @count',

  // waiting_
  waiting_approval_message:
    "Votre demande d'entrée a été envoyée aux modérateurs de la salle. Veuillez attendre leur approbation.",
  waiting_approval_title: "En attente d'approbation",

  // Single words and phrases
  Guest: 'Invité',
  'Logging in...': 'Connexion…',
  Login: 'Entrer',
  Member: 'Membre',
  Nickname: 'Surnom',
  'No Rooms Data': 'Aucune donnée de salles',
  'Password name': 'Mot de passe du nom',
  'Password room': 'Mot de passe de la salle',
  'Re Connect': 'Reconnexion',
  Registered: 'Enregistré',
  Required: 'Requis',
  'Rooms ': 'Salles ',
  'Too short': 'Trop court',
  'Users ': 'Utilisateurs ',
  ar: 'arabe',
  cancel: 'Annuler',
  coins: 'crédits',
  en: 'anglais',
  error: 'Erreur',
  fr: 'français',
  reconnect: 'Se reconnecter',
  reset: 'Réinitialiser',
  retrying: 'Rechargement...',
  room: 'salon',
  save: 'Enregistrer',
  users: 'Utilisateurs',

  // Everything else, by first letter
  admin_alert_title: '.. Alerte aux modérateurs ..',

  cancel_entry: 'Annuler l’entrée',
  connect_to_room: 'Entrée dans la salle',
  connecting_to_room_message:
    'Préparation de votre entrée dans la salle... Vous pouvez annuler à tout moment.',

  development_version_label: 'Version de développement',

  enter_room: 'Entrer',
  entry_failed: 'Échec de l’entrée',

  font_bold: 'Gras',
  font_italic: 'Italique',

  guest_kestro: 'Invité Kestro',

  ignored_user_msg: '@name a été ajouté à vos utilisateurs ignorés',
  info_room_entry_request_sent:
    "La salle est verrouillée et votre demande d'entrée a été envoyée aux modérateurs.",

  mention_user: 'Mentionner @name',
  messages_loaded_count: '@count messages chargés',

  notice_from_named: 'De @name',

  pick_text_color: 'Choisir la couleur du texte',

  reset_settings: 'Réinitialiser',
  retry_now: 'Réessayer maintenant',

  searching_for_matches: 'Recherche de correspondances : "@q"',
  secure_connection_failed: 'Impossible d’entrer dans la salle pour le moment',
  stable_version_label: 'Version stable',

  unignored_user_msg: '@name est de nouveau visible',

  version_label: 'Version : @version',

  your_queue_turn: 'Votre tour @position',
};
