import { html, render } from "lit-html";

const content = document.getElementById("content");
if (!content) throw new Error("The page has no element 'content' to show the app in.");

render(
  html`<h1>Karvo Derado</h1>
    <p>The app for drivers is being built. It has no screens yet.</p>`,
  content,
);
