/*
 * Builds the top block of a slide (label, title and sentence) and, beside its HTML, an estimate of
 * the height it takes. The height is added up from the same texts and width that the HTML uses,
 * with fixed amounts for margins. The style sheet made here repeats those font sizes and margins,
 * so the numbers in the two functions must change together.
 */
import { alturaEstimada, caixaDoConteudo, LARGURA_DO_CARACTERE, linhasEstimadas } from './medidas'
import type { ContextoDoSlide, EstiloDoTitulo } from './tipos'

export interface CabecalhoDoSlide {
  html: string
  altura: number
}

const EXTRA_DO_ESTILO: Partial<Record<EstiloDoTitulo, number>> = { sublinhado: 28, bloco: 34 }
const LARGURA_DA_FRASE = 1180

/**
 * Rótulo, título e frase do alto de um slide, e quanto ocupam. Para um cabeçalho numa coluna ao lado, passa-se um contexto
 * com `W` igual à largura dela mais 220.
 */
export function cabecalhoDoSlide(contexto: ContextoDoSlide): CabecalhoDoSlide {
  const { puro, txt, vazio, retrato, tema } = contexto
  const noEstudio = contexto.modo === 'editor'
  const { largura } = caixaDoConteudo(contexto)
  const titulo = puro('titulo') || (noEstudio ? 'Título' : '')
  const frase = puro('intro') || (noEstudio ? 'Frase' : '')
  const base = retrato ? 52 : 60
  // Portrait gives the steps 52, 42 and 34; other formats give 60, 48 and 40. The last two of each
  // trio are written again as `.tkb-tm` and `.tkb-tp` in `estiloDoCabecalho`.
  const degraus = [
    { tamanho: base, classe: '' },
    { tamanho: Math.round(base * 0.8), classe: 'tkb-tm' },
    { tamanho: Math.round(base * 0.66), classe: 'tkb-tp' },
  ]
  const linhasDoTitulo = (tamanho: number) => linhasEstimadas(titulo, largura, tamanho, LARGURA_DO_CARACTERE.forte)
  // The largest size that fits the title in two lines wins. When none does, the smallest is used
  // and the title may run to more lines, which the height below still counts.
  const { tamanho, classe } = degraus.find(degrau => linhasDoTitulo(degrau.tamanho) <= 2) ?? degraus.at(-1)!

  let altura = 34
  // In the editor an empty label still takes one line, because `txt` draws a hint in its place.
  if (noEstudio || !vazio('rotulo')) altura += Math.max(1, linhasEstimadas(puro('rotulo'), largura, 18, 0.8)) * 26 + 14
  const linhas = linhasDoTitulo(tamanho)
  if (linhas) altura += linhas * tamanho * 1.1 + 30 + (EXTRA_DO_ESTILO[tema.estiloTitulo] ?? 0)
  const alturaDaFrase = alturaEstimada(frase, retrato ? largura : Math.min(largura, LARGURA_DA_FRASE), 26, 1.4)
  // The 18 is what the sentence's margins leave: 30 below minus the 12 it is pulled up.
  if (alturaDaFrase) altura += alturaDaFrase + 18

  const html =
    txt('rotulo', 'tk-rotulo tkb-rot') +
    txt('titulo', classe ? `tk-tit ${classe}` : 'tk-tit', 'h2') +
    txt('intro', 'tkb-frase')
  return { html, altura }
}

/** As regras do cabeçalho, que entram no estilo de cada layout que o usa. */
export function estiloDoCabecalho(layout: string): string {
  const l = `.tk-l-${layout}`
  const emPe = `${l}.tk-f-a4Retrato`
  return `
${l} .tkb-rot{margin-bottom:14px}
${l} .tk-tit{margin-bottom:30px}
${l} .tkb-tm{font-size:48px}
${l} .tkb-tp{font-size:40px}
${emPe} .tkb-tm{font-size:42px}
${emPe} .tkb-tp{font-size:34px}
${l} .tkb-frase{font-size:26px;line-height:1.4;color:var(--texto2);max-width:${LARGURA_DA_FRASE}px;margin:-12px 0 30px}
${l}.tk-escuro .tkb-frase{color:rgba(255,255,255,.78)}`
}
