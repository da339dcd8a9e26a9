/*
 * Builds the SVG pieces laid over a route drawing: the line, the text labels, the stop markers and
 * the A and B ends. It works in drawing coordinates and takes the projection as a function, so it
 * does not depend on what lies underneath. Stops at one place are merged first, then the ends are
 * attached to a nearby group, and an end gets its own marker only when no group took it.
 */
import type { Posicao } from '@/data/mapa/posicao'
import { formatarMinutosDoRastro, type LeituraDoRastro } from '@/data/mapa/rastro'
import { escaparHtml } from '@/data/papel/html'
import { hora, intervalo } from './linhaDoTempo'
import { lugaresDasParadas, marcarInicioEFim, type ParadaDaArea } from './paradas'

export const CORES = { caminho: '#4f46e5', parada: '#b45309', inicio: '#15803d', fim: '#b91c1c', texto: '#334155' }

export interface PontoNoDesenho {
  x: number
  y: number
}

export const emTexto = (valor: number): string => valor.toFixed(1)

const caminhoSvg = (pontos: readonly PontoNoDesenho[]): string =>
  pontos.map(({ x, y }) => `${emTexto(x)},${emTexto(y)}`).join(' ')

/** A linha com a borda branca, que se lê por cima de qualquer mapa. */
export function linhaSvg(pontos: readonly PontoNoDesenho[]): string {
  const linha = (cor: string, grossura: number) =>
    `<polyline points="${caminhoSvg(pontos)}" fill="none" stroke="${cor}" stroke-width="${grossura}" stroke-linejoin="round" stroke-linecap="round"/>`
  // The white stroke goes first and stays visible for 2.25 on either side of the coloured one.
  return linha('#fff', 9) + linha(CORES.caminho, 4.5)
}

/** O texto com um contorno claro por baixo. */
export const letreiroSvg = ({ x, y }: PontoNoDesenho, texto: string, cor: string, tamanho = 14): string =>
  `<text x="${emTexto(x)}" y="${emTexto(y)}" text-anchor="middle" font-size="${tamanho}" font-weight="700" fill="${cor}" stroke="#fff" stroke-width="4" paint-order="stroke">${escaparHtml(texto)}</text>`

/** Um círculo, ou uma pílula quando o rótulo é comprido. */
function marcadorSvg({ x, y }: PontoNoDesenho, rotulo: string, cor: string): string {
  // Half the width. "1" stays at the minimum of 15 and gives a 30 by 30 circle; "1·4+2" has five
  // characters, so 31, and gives a pill 62 wide.
  const meia = Math.max(15, rotulo.length * 5 + 6)
  return (
    `<rect x="${emTexto(x - meia)}" y="${emTexto(y - 15)}" width="${emTexto(2 * meia)}" height="30" rx="15" fill="${cor}" stroke="#fff" stroke-width="2.5"/>` +
    `<text x="${emTexto(x)}" y="${emTexto(y + 5.5)}" text-anchor="middle" font-size="15" font-weight="700" fill="#fff">${escaparHtml(rotulo)}</text>`
  )
}

/**
 * The marker reaches 15 below its centre, so this offset leaves room for the label text.
 */
const abaixo = ({ x, y }: PontoNoDesenho): PontoNoDesenho => ({ x, y: y + 31 })

/** As paradas, as de um mesmo lugar juntas, e onde o caminho começa e acaba. */
export function marcasDoTrajeto(
  leituras: readonly LeituraDoRastro[],
  paradas: readonly ParadaDaArea[],
  projetar: (onde: Posicao) => PontoNoDesenho,
): string {
  const marca = (onde: Posicao, rotulo: string, texto: string, cor: string) =>
    marcadorSvg(projetar(onde), rotulo, cor) + letreiroSvg(abaixo(projetar(onde)), texto, cor, 12)
  // Needs at least one reading, already in time order.
  const primeira = leituras[0]!
  const ultima = leituras.at(-1)!
  const grupos = marcarInicioEFim(lugaresDasParadas(paradas), primeira, ultima)
  const dasParadas = grupos.map(grupo => {
    // Numbers start at 1, hence the -1. A single visit shows its interval and full time in the
    // area; several show their count and the summed stopped minutes.
    const unica = grupo.visitas === 1 ? paradas[grupo.numeros[0]! - 1]! : null
    const quando = unica ? intervalo(unica.deISO, unica.ateISO) : `${grupo.visitas} paradas`
    const minutos = formatarMinutosDoRastro(unica?.minutosNaArea ?? grupo.minutos)
    return marca(grupo, grupo.rotulo, `${quando} · ${minutos}`, CORES.parada)
  })
  return [
    ...dasParadas,
    grupos.some(({ inicio }) => inicio) ? '' : marca(primeira, 'A', hora(primeira.em), CORES.inicio),
    grupos.some(({ fim }) => fim) ? '' : marca(ultima, 'B', hora(ultima.em), CORES.fim),
  ].join('')
}
