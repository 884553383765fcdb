import hljs from 'highlight.js/lib/core';
import css from 'highlight.js/lib/languages/css';
import typescript from 'highlight.js/lib/languages/typescript';
import xml from 'highlight.js/lib/languages/xml';

hljs.registerLanguage('xml', xml);
hljs.registerLanguage('css', css);
// The language of scripts within markup. Here they are TypeScript.
hljs.registerLanguage('javascript', typescript);

/** Returns the code of a component as HTML, in which each kind of word has a class of its own. */
export const highlight = (code: string): string => hljs.highlight(code, { language: 'xml' }).value;
