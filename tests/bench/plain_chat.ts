/*
 * Serves lines of text over a local WebSocket to a bare page, which shows them in a scrolling
 * list. The page connects by itself, and each line goes from say() through the server to its
 * script, which drops the oldest entry beyond 20.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import type { Browser, Page } from '@playwright/test';
import { WebSocketServer } from 'ws';
import { PHONE } from './phone_in_room';

interface PlainChat {
  readonly page: Page;
  say(text: string): void;
  close(): Promise<void>;
}

/** The baseline for the chat: opens a page that only appends each line as it arrives. */
export async function openPlainChat(browser: Browser): Promise<PlainChat> {
  const server = new WebSocketServer({ port: 0 });
  const page = await browser.newPage(PHONE);
  // Listens before the page's script can connect, since once() misses earlier events and the wait
  // below would then never end.
  const connection = once(server, 'connection');
  await page.setContent(`
    <style>
      ol { height: 600px; overflow-y: auto; margin: 0; padding: 0 }
      li { display: flex; gap: 8px; padding: 6px; border-bottom: 1px solid #ccd }
      i { width: 30px; height: 30px; border-radius: 15px; background: #48c }
    </style><ol role="log"></ol>
    <script>
      const log = document.querySelector('ol');
      new WebSocket('ws://127.0.0.1:${(server.address() as AddressInfo).port}').onmessage = (line) => {
        log.insertAdjacentHTML('beforeend', '<li><i></i><div><b>ليلى</b><p></p></div></li>');
        log.lastElementChild.querySelector('p').textContent = line.data;
        if (log.childElementCount > 20) log.firstElementChild.remove();
        log.scrollTop = log.scrollHeight;
      };
    </script>`);
  // Without a connected client, say() would loop over nothing and lose the line.
  await connection;
  return {
    page,
    say(text) {
      for (const phone of server.clients) phone.send(text);
    },
    async close() {
      await page.close();
      server.close();
    },
  };
}
