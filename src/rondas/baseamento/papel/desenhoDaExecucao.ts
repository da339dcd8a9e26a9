/*
 * Draws one round as an SVG string: a background, the walked line, then the point markers, in that
 * order so that the markers stay on top. Valid positions are projected by noMundo and then scaled
 * from a frame to the sheet, which keeps line, markers and street image aligned. With neither a
 * path nor a valid point the result is an empty string.
 */
import { type Posicao, posicaoValida } from '@/data/mapa/posicao'
import { limparTrilha } from '@/data/mapa/rastro'
import { escaparHtml } from '@/data/papel/html'
import type { ExecucaoRonda, RegraDaRonda } from '../../tipos'
import type { MapaDeFundo } from '../mapasDeFundo'
import { FOLHA_DO_MAPA, noMundo, quadroDoMapa } from '../quadroDoMapa'

interface Desenho {
  checkpoints: RegraDaRonda['checkpoints']
  trilha: ExecucaoRonda['trilha']
  /** Os pontos verificados ou cobertos. */
  feitos: ReadonlySet<string>
  fundo?: MapaDeFundo | null
  /** O caminho já encaixado nas ruas. */
  rota?: readonly Posicao[]
}

/** O caminho e os pontos de uma ronda, por cima das ruas quando há o mapa delas. */
export function desenhoDaExecucao({ checkpoints, trilha, feitos, fundo, rota }: Desenho): string {
  // The recorded trail is cleaned and used only when rota is missing or empty.
  const caminho = rota?.length ? rota.filter(posicaoValida) : limparTrilha(trilha ?? []).linha
  const pontos = checkpoints.filter(posicaoValida)
  if (!caminho.length && !pontos.length) return ''
  const { largura, altura } = FOLHA_DO_MAPA
  // The street image goes with its own frame, so that frame wins; one computed from the points and
  // path could shift the line against the streets.
  const quadro = fundo?.quadro ?? quadroDoMapa([...pontos, ...caminho])
  const lugar = (posicao: Posicao) => {
    const { x, y } = noMundo(posicao)
    // A position a quarter of the way across the frame lands at a quarter of largura.
    return [((x - quadro.x) / quadro.largura) * largura, ((y - quadro.y) / quadro.altura) * altura] as const
  }
  const linha = caminho
    .map(posicao =>
      lugar(posicao)
        .map(valor => valor.toFixed(1))
        .join(','),
    )
    .join(' ')
  const marcas = pontos.map(ponto => {
    const [x, y] = lugar(ponto).map(valor => valor.toFixed(1))
    const cor = feitos.has(ponto.id) ? '#047857' : '#64748b'
    return `<circle cx="${x}" cy="${y}" r="9" fill="${cor}" stroke="#fff" stroke-width="2"/><text x="${x}" y="${y}" dy="3.5" text-anchor="middle" font-size="10" font-weight="700" fill="#fff">${escaparHtml(ponto.ordem ?? '')}</text>`
  })
  const chao = fundo
    ? `<image href="${escaparHtml(fundo.imagem)}" width="${largura}" height="${altura}"/>`
    : `<rect width="${largura}" height="${altura}" fill="#f1f5f9"/>`
  return `<svg class="mapa" viewBox="0 0 ${largura} ${altura}" role="img" aria-label="Caminho percorrido">${chao}<polyline points="${linha}" fill="none" stroke="#1d4ed8" stroke-width="3" stroke-linejoin="round" stroke-linecap="round" opacity=".8"/>${marcas.join('')}</svg>`
}
