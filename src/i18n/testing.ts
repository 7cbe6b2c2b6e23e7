import { translations } from './translations';

// Tests see the app's texts in English, unless they choose another language.
await translations.use('en');
