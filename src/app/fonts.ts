// Each file says which letters it holds; the browser loads those that the texts on screen need.
import '@fontsource-variable/arimo/wght.css';
import '@fontsource-variable/noto-sans-arabic/wght.css';
