import { html } from 'hono/html';

/** A small web page of the cloud itself, outside of both front ends. */
export const page = (title: string, content: unknown) =>
  html`<!doctype html>
    <html lang="en">
      <meta name="viewport" content="width=device-width" />
      <title>${title}</title>
      <style>
        body {
          font: 17px/1.5 system-ui;
          max-width: 30em;
          margin: auto;
          padding: 16px;
        }
        input,
        button {
          font: inherit;
          padding: 8px 16px;
        }
        li {
          margin: 12px 0;
        }
      </style>
      <h1>${title}</h1>
      ${content}
    </html>`;
