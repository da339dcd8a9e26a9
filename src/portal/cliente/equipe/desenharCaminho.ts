/*
 * Turns a person's readings into a single Leaflet layer: the line walked, the stops and the two
 * ends. The line and the points are separate inputs because the line may follow the streets, while
 * stops and ends come from the readings themselves. The group is added to the map and returned, so
 * the caller can remove it in one go.
 */
import type { LayerGroup } from 'leaflet'
import { horaDoInstante } from '@/data/calendario/fuso'
import type { Posicao } from '@/data/mapa/posicao'
import { formatarMinutosDoRastro, resumoDoRastro } from '@/data/mapa/rastro'
import type { MapaPronto } from '@/data/mapa/useMapa'
import { balao, pilula } from '@/rondas/equipe/mapa/marcadores'
import type { PontoNoRastro } from '../tipos'

export interface CaminhoNoMapa {
  pontos: readonly PontoNoRastro[]
  /** Pelas ruas, quando já se sabe; senão, a linha das leituras. */
  linha: readonly Posicao[]
}

/** Por onde a pessoa andou, de A a B, e onde ficou parada. */
export function desenharCaminho({ L, mapa }: MapaPronto, { pontos, linha }: CaminhoNoMapa): LayerGroup {
  // Not interactive, so the line does not take clicks meant for what lies under it.
  const tracado = (color: string, weight: number, opacity: number) =>
    L.polyline([...linha], { color, weight, opacity, interactive: false })
  // The offset of 3000 keeps A and B above the people's markers, which use 1000.
  const ponta = (letra: string, cor: string, nome: string, ponto: PontoNoRastro) =>
    L.marker(ponto, { icon: L.divIcon(pilula(letra, cor)), zIndexOffset: 3000 }).bindPopup(
      balao(
        { texto: nome, classe: 'inline font-semibold' },
        { texto: ` · ${horaDoInstante(ponto.em)}`, classe: 'inline' },
      ),
    )
  const paradas = resumoDoRastro(pontos).paradas.map(({ lat, lng, deISO, ateISO, minutos }) =>
    L.circleMarker([lat, lng], {
      radius: 11,
      color: '#d97706',
      weight: 3,
      fillColor: '#fbbf24',
      fillOpacity: 0.55,
    }).bindPopup(
      balao(
        { texto: `⏸ Parado ${formatarMinutosDoRastro(minutos)}`, classe: 'font-semibold' },
        `${horaDoInstante(deISO)} – ${horaDoInstante(ateISO)}`,
      ),
    ),
  )
  // The white line, 8 wide, goes in first and the coloured one, 4 wide, on top, leaving a 2-pixel
  // white edge on each side. The ends read the first and last points, so pontos must have at least
  // one and be in time order.
  return L.layerGroup([
    tracado('#fff', 8, 0.9),
    tracado('#4f46e5', 4, 0.95),
    ...paradas,
    ponta('A', '#059669', 'Início', pontos[0]!),
    ponta('B', '#dc2626', 'Fim', pontos.at(-1)!),
  ]).addTo(mapa)
}
