/*
 * Builds the Leaflet layers of one person's route and adds them to the map as a single group, so
 * the caller can take them away with one remove. The line follows the street geometry when there
 * is one and the recorded line otherwise, while the small dots stay on the recorded line. The ends
 * come from the raw points, which must not be empty.
 */
import type { LayerGroup } from 'leaflet'
import { horaDoInstante } from '@/data/calendario/fuso'
import { formatarMinutosDoRastro } from '@/data/mapa/rastro'
import type { MapaPronto } from '@/data/mapa/useMapa'
import { intervalo } from '../trajeto/linhaDoTempo'
import { lugaresDasParadas } from '../trajeto/paradas'
import type { TrajetoDaPessoa } from '../useTrajeto'
import { balao, iconeDaParada, iconeDaPonta } from './marcadores'

/** A linha, por onde passou, de A a B, e onde se demorou. */
export function desenharTrajeto({ L, mapa }: MapaPronto, trajeto: TrajetoDaPessoa): LayerGroup {
  const { pontos, linha, nasVias, paradas } = trajeto
  const caminho = [...(nasVias ?? linha)]
  const tracado = (color: string, weight: number) => L.polyline(caminho, { color, weight, interactive: false })

  const passagens = linha.map(ponto =>
    L.circleMarker(ponto, { radius: 4, weight: 1, color: '#fff', fillColor: '#4f46e5', fillOpacity: 1 }).bindPopup(
      balao(`${horaDoInstante(ponto.em) || '—'} · ±${ponto.precisaoM ?? '?'}m`),
    ),
  )
  const lugares = lugaresDasParadas(paradas).map(({ lat, lng, numeros, rotulo, minutos, visitas }) => {
    // The numbers count from 1: a place visited once with numeros [3] reads paradas[2] and can
    // show its own interval. With more visits, the popup gives their count and total time.
    const unica = visitas === 1 ? paradas[numeros[0]! - 1]! : null
    const ditos = unica
      ? [`⏸ Parado ${formatarMinutosDoRastro(unica.minutosNaArea)}`, intervalo(unica.deISO, unica.ateISO)]
      : [`${visitas} permanências aqui`, `${formatarMinutosDoRastro(minutos)} no total`]
    return L.marker([lat, lng], { icon: L.divIcon(iconeDaParada(rotulo)), zIndexOffset: 2000 }).bindPopup(
      balao(...ditos),
    )
  })
  const ponta = (letra: 'A' | 'B', nome: string, ponto: (typeof pontos)[number]) => {
    const dito = balao(
      { texto: nome, classe: 'inline font-semibold' },
      { texto: ` · ${horaDoInstante(ponto.em)}`, classe: 'inline' },
    )
    return L.marker(ponto, { icon: L.divIcon(iconeDaPonta(letra)), zIndexOffset: 3000 }).bindPopup(dito)
  }
  // The white 8 px line goes in first and the coloured 4 px one over it, which leaves a 2 px white
  // edge on each side.
  return L.layerGroup([
    tracado('#fff', 8),
    tracado('#4f46e5', 4),
    ...passagens,
    ...lugares,
    ponta('A', 'Início', pontos[0]!),
    ponta('B', 'Fim', pontos.at(-1)!),
  ]).addTo(mapa)
}
