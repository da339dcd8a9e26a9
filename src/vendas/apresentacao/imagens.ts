import type { DeckDaApresentacao } from './tipos'

const IMAGEM = /^data:image\/(?:png|jpe?g|webp|gif);base64,[a-z\d+/]+=*$/i

/** A imagem em dados que um slide aceita, ou "": um desenho vetorial poderia trazer o que ninguém conferiu. */
export const imagemValida = (valor: unknown): string => (typeof valor === 'string' && IMAGEM.test(valor) ? valor : '')

const MAX_CARACTERES_DA_IMAGEM = 900_000

/** O que se pode guardar para os slides: a apresentação enviada leva cada imagem inteira. */
export const ehImagemDoEstudio = (dataUrl: unknown): dataUrl is string =>
  typeof dataUrl === 'string' && dataUrl.length <= MAX_CARACTERES_DA_IMAGEM && imagemValida(dataUrl) !== ''

const MAX_IMAGENS = 200

/** As imagens que os slides citam, cada uma uma vez, na ordem em que aparecem. */
export function imagensDoDeck({ slides }: Pick<DeckDaApresentacao, 'slides'>): string[] {
  const ids = new Set<string>()
  const citar = (id: string | undefined) => {
    if (id) ids.add(id)
  }
  for (const { espacos, livres, fundo } of slides) {
    if (ids.size >= MAX_IMAGENS) break
    for (const espaco of Object.values(espacos)) {
      if (espaco.t === 'imagem') citar(espaco.id)
      if (espaco.t === 'lista') for (const { img } of espaco.itens) citar(img)
    }
    for (const elemento of livres) if (elemento.tipo === 'imagem' && elemento.img.t === 'imagem') citar(elemento.img.id)
    if (fundo.t === 'imagem') citar(fundo.id)
  }
  return [...ids].slice(0, MAX_IMAGENS)
}
