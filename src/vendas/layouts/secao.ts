/*
 * Draws a divider slide with an optional part number, a large title and a sentence. The scale is
 * worked out before drawing and placed on the root as the variable --k, which multiplies the font
 * sizes and the gap, so the parts shrink together. The height estimate repeats sizes, line heights
 * and maximum widths from the CSS; changing one side alone makes the fit wrong.
 */
import { alturaEstimada, caixaDoConteudo, escolherEscala, LARGURA_DO_CARACTERE } from '../apresentacao/medidas'
import type { ContextoDoSlide, LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-secao'
const escuro = `${l}.tk-escuro`

const css = `
${l} .sc-raiz{flex:1;display:flex;flex-direction:column;justify-content:center;gap:calc(26px*var(--k,1))}
${l} .sc-numero{font-size:calc(170px*var(--k,1))}
${l} .sc-titulo{font-size:calc(92px*var(--k,1));line-height:1.06;letter-spacing:-.02em;max-width:1250px}
${l} .sc-texto{font-size:calc(32px*var(--k,1));line-height:1.4;max-width:1000px;color:var(--texto2)}
${escuro} .sc-texto{color:rgba(255,255,255,.82)}
${l}.tk-v-marca.tk-escuro .sc-numero{color:rgba(255,255,255,.6)}
${l}.tk-v-lateral .sc-raiz{border-left:10px solid var(--prim);padding-left:56px}
${escuro}.tk-v-lateral .sc-raiz{border-color:var(--prim-escuro)}`

/** O título e a frase encolhem juntos até caberem. */
function escalaDaSecao(contexto: ContextoDoSlide): number {
  const { puro, vazio } = contexto
  const { largura, altura } = caixaDoConteudo(contexto)
  // The side bar takes 10px of border and 56px of padding from the width.
  const util = largura - (contexto.slide.variante === 'lateral' ? 66 : 0)
  const { forte } = LARGURA_DO_CARACTERE
  return escolherEscala(k => {
    // The font size of the number plus one gap; the factor k is applied in the sum below.
    const doNumero = vazio('numero') ? 0 : 170 + 26
    const doTitulo = alturaEstimada(puro('titulo'), Math.min(util, 1250), 92 * k, 1.06, forte)
    const doTexto = alturaEstimada(puro('texto'), Math.min(util, 1000), 32 * k, 1.4)
    // At k = 1, with a number, two title lines and one text line, this is 196 + 195 + 45 + 80 =
    // 516, which fits a height of 900. The 80 does not shrink with k.
    return doNumero * k + doTitulo + doTexto + 80 <= altura
  })
}

export const secao: LayoutDeSlide = {
  id: 'secao',
  nome: 'Divisória',
  grupo: 'Abertura',
  descricao: 'Um título grande que separa as partes da apresentação.',
  variantes: [
    { id: 'marca', nome: 'Na cor da empresa' },
    { id: 'lateral', nome: 'Com barra ao lado' },
    { id: 'simples', nome: 'Só o título' },
  ],
  espacos: [
    { chave: 'numero', rotulo: 'Número da parte', tipo: 'texto', curto: true, dica: 'Ex.: 1, 02, Parte 3' },
    { chave: 'titulo', rotulo: 'Título', tipo: 'texto', curto: true },
    { chave: 'texto', rotulo: 'Frase abaixo do título', tipo: 'texto' },
  ],
  exemplo: () => ({
    numero: { t: 'texto', v: '01' },
    titulo: { t: 'texto', v: 'Quem fica em cada posto' },
    texto: { t: 'texto', v: 'As pessoas, a escala e quem responde por elas.' },
  }),
  // Just the marca variant asks for the highlighted treatment.
  destaque: variante => variante === 'marca',
  css,
  render(contexto) {
    const { txt } = contexto
    const conteudo = txt('numero', 'tk-num sc-numero') + txt('titulo', 'sc-titulo', 'h2') + txt('texto', 'sc-texto')
    return `<div class="sc-raiz" style="--k:${escalaDaSecao(contexto)}">${conteudo}</div>`
  },
}
