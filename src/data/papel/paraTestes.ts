/** O que se lê no papel, com um espaço entre as partes. */
export const lidoNoPapel = (html: string): string =>
  html
    .replace(/<(style|script|title)[\s\S]*?<\/\1>/g, '')
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ')
