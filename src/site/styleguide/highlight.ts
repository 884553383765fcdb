import hljs from 'highlight.js/lib/core';
import css from 'highlight.js/lib/languages/css';
import typescript from 'highlight.js/lib/languages/typescript';
import xml from 'highlight.js/lib/languages/xml';

hljs.registerLanguage('xml', xml);
hljs.registerLanguage('css', css);
// What markup takes a script for. Ours have types.
hljs.registerLanguage('javascript', typescript);

/** The code of a component as markup in which its words have classes. */
export const highlight = (code: string): string => hljs.highlight(code, { language: 'xml' }).value;
