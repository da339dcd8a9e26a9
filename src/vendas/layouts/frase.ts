/*
 * Draws one sentence in the largest type that suits its length. The character count picks a step
 * in LETRAS, and that step gives both the CSS class and the figures for the height estimate. If
 * the estimate is still too tall, a --escala factor shrinks the sentence through the calc()
 * lengths made by px.
 */
import {
  alturaEstimada,
  caixaDoConteudo,
  degrauDoComprimento,
  escalaQueCabe,
  LARGURA_DO_CARACTERE,
} from '../apresentacao/medidas'
import type { LayoutDeSlide } from '../apresentacao/tipos'

const l = '.tk-l-frase'
const escuro = `${l}.tk-escuro`
const emPe = `${l}.tk-f-a4Retrato`

const LARGURA_DA_FRASE = 1320
/**
 * The array position is the number in the fr-f class. The four limits passed to
 * degrauDoComprimento in render give steps 0 to 4, one for each entry, so adding a size means
 * adding a limit.
 */
const LETRAS = [
  { letra: 84, linha: 1.14 },
  { letra: 66, linha: 1.14 },
  { letra: 50, linha: 1.14 },
  { letra: 38, linha: 1.25 },
  { letra: 29, linha: 1.35 },
]

const px = (tamanho: number) => `calc(${tamanho}px*var(--escala,1))`

const css = `
${l} .tk-miolo{justify-content:center;gap:34px}
${l} .fr-frase{font-family:var(--f-tit);font-weight:var(--peso-tit);letter-spacing:-.02em;max-width:${px(LARGURA_DA_FRASE)};text-wrap:balance;overflow-wrap:anywhere}
${LETRAS.map(({ letra, linha }, i) => `${l} .fr-f${i}{font-size:${px(letra)};line-height:${linha}}`).join('\n')}
${emPe} .fr-f0{font-size:${px(74)}}
${emPe} .fr-f1{font-size:${px(60)}}
${l}.tk-v-marca.tk-escuro .tk-rotulo{color:rgba(255,255,255,.8)}
${l}.tk-v-centro .tk-miolo{align-items:center;text-align:center}
${l}.tk-v-lateral .fr-frase{border-left:${px(10)} solid var(--prim);padding-left:${px(48)}}
${escuro}.tk-v-lateral .fr-frase{border-color:var(--prim-escuro)}`

export const frase: LayoutDeSlide = {
  id: 'frase',
  nome: 'Frase de abertura',
  grupo: 'Abertura',
  descricao: 'Uma frase só, em letra grande: o que vocês ouviram do cliente, ou o que muda para ele.',
  variantes: [
    { id: 'grande', nome: 'Grande, à esquerda' },
    { id: 'centro', nome: 'Centralizada' },
    { id: 'lateral', nome: 'Com barra ao lado' },
    { id: 'marca', nome: 'Na cor da empresa' },
  ],
  espacos: [
    { chave: 'rotulo', rotulo: 'Rótulo', tipo: 'texto', curto: true },
    { chave: 'frase', rotulo: 'A frase', tipo: 'texto' },
  ],
  exemplo: () => ({
    rotulo: { t: 'bloco', id: 'slide.abertura.titulo' },
    frase: { t: 'texto', v: 'Das 18h às 6h, quem chega encontra **duas pessoas** na portaria, e não uma.' },
  }),
  destaque: variante => variante === 'marca',
  css,
  render(contexto) {
    const { txt, puro } = contexto
    const escrita = puro('frase')
    const degrau = degrauDoComprimento(escrita, [70, 140, 280, 600])
    const { letra, linha } = LETRAS[degrau]!
    const { largura, altura } = caixaDoConteudo(contexto)
    // A frase é a que o vendedor escreveu na proposta: às vezes são vários parágrafos, e ele não vê o slide.
    const escala = escalaQueCabe(
      escala =>
        alturaEstimada(escrita, Math.min(LARGURA_DA_FRASE, largura / escala), letra, linha, LARGURA_DO_CARACTERE.forte),
      altura - 80,
    )
    const frase = txt('frase', `fr-frase fr-f${degrau}`)
    // --escala is set on a wrapper around the sentence alone, so the rotulo keeps its size.
    return txt('rotulo', 'tk-rotulo') + (escala === 1 ? frase : `<div style="--escala:${escala}">${frase}</div>`)
  },
}
