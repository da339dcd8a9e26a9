const IMAGEM = /^data:image\/(?:png|jpe?g|webp|gif);base64,[a-z\d+/]+=*$/i

/** A imagem em dados que um slide aceita, ou "": um desenho vetorial poderia trazer o que ninguém conferiu. */
export const imagemValida = (valor: unknown): string => (typeof valor === 'string' && IMAGEM.test(valor) ? valor : '')
