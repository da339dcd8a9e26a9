/*
 * Lays out a slide with a heading and one continuous text, whose letter size is worked out before
 * any HTML is shown. render takes the heading's height, escalaDoTexto finds a scale at which the
 * estimated text fits in the rest of the box, and the result travels to the CSS as --k. The
 * estimate repeats the CSS font size, line height and column widths, so both sides must change
 * together.
 */
import { cabecalhoDoSlide, estiloDoCabecalho } from '../apresentacao/cabecalho'
import { alturaEstimada, caixaDoConteudo, escolherEscala, tetoDaEscala } from '../apresentacao/medidas'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-textoLivre'

/**
 * The gap and the column width feed both the CSS and the height estimate, which keeps the two in
 * agreement.
 */
const VAO = 64
const LARGURA_DA_COLUNA = 1180

const css = `${estiloDoCabecalho('textoLivre')}
${l} .tl-texto{font-size:calc(28px*var(--k,1));line-height:1.5;max-width:${LARGURA_DA_COLUNA}px}
${l}.tk-v-duasColunas .tl-texto{columns:2;column-gap:${VAO}px;max-width:none}
${l}.tk-v-cartao .tl-texto{max-width:none}`

function escalaDoTexto(contexto: ContextoDoSlide, alturaDoCabecalho: number): number {
  const { slide, puro, retrato } = contexto
  const { largura, altura } = caixaDoConteudo(contexto)
  const texto = puro('texto')
  // Estimated height in pixels at scale k, with the width that each variant leaves for the text.
  const naAltura = (k: number) => {
    // The text is measured at the width of one column, then halved. One extra line, 28 × 1.5 = 42,
    // allows for columns that do not split evenly: 1000 px of text counts as 542 at scale 1.
    if (slide.variante === 'duasColunas') return alturaEstimada(texto, (largura - VAO) / 2, 28 * k, 1.5) / 2 + 42 * k
    // The card's 66 px come off the width and are added to the height, and they do not grow with
    // k.
    if (slide.variante === 'cartao') return alturaEstimada(texto, largura - 66, 28 * k, 1.5) + 66
    return alturaEstimada(texto, retrato ? largura : Math.min(largura, LARGURA_DA_COLUNA), 28 * k, 1.5)
  }
  return escolherEscala(k => naAltura(k) <= altura - alturaDoCabecalho, tetoDaEscala(contexto, 1.2))
}

export const textoLivre: LayoutDeSlide = {
  id: 'textoLivre',
  nome: 'Texto corrido',
  grupo: 'Conteúdo',
  descricao: 'Um texto seu, do tamanho que ele pedir: a letra se acerta para caber.',
  variantes: [
    { id: 'coluna', nome: 'Uma coluna' },
    { id: 'duasColunas', nome: 'Duas colunas' },
    { id: 'cartao', nome: 'Em cartão' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'intro', rotulo: 'Frase abaixo do título', tipo: 'texto' },
    { chave: 'texto', rotulo: 'Texto', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'texto', v: 'Como chegamos a este desenho' },
    titulo: { t: 'texto', v: 'O que vimos na visita' },
    texto: {
      t: 'texto',
      v: 'Percorremos os acessos num dia útil e numa noite de sábado, e contamos quem entra em cada um.\n\nO movimento se concentra entre 7h e 9h e entre 17h e 20h: é nesses horários que a proposta põe **duas pessoas** na portaria principal. De madrugada, uma delas faz a ronda com a outra no posto.',
    },
  }),
  css,
  render(contexto) {
    // This comes first because the heading's height decides how much room the text has.
    const { html, altura } = cabecalhoDoSlide(contexto)
    const classes = contexto.slide.variante === 'cartao' ? 'tl-texto tk-cartao' : 'tl-texto'
    // --k sits on the wrapper and is inherited by the text inside; without it the CSS falls back
    // to 1.
    return `${html}<div style="--k:${escalaDoTexto(contexto, altura)}">${contexto.txt('texto', classes)}</div>`
  },
}
