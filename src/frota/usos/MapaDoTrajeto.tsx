/*
 * Draws one use of a vehicle on a map: a line for the path, pin A at the first point and pin B at
 * the last. The line comes from the street-matching hook when it has one, and the effect redraws
 * everything whenever the map, the path or the points change.
 */
import { useEffect } from 'react'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { useMapa } from '@/data/mapa/useMapa'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { horaNoTrajeto } from './trajeto'

interface Props {
  usoId: string
  pontos: readonly PontoDoRastro[]
}

const PONTA =
  'grid! place-items-center rounded-full border-2 border-white bg-indigo-700 text-xs font-bold text-white shadow'

/** Do começo (A) ao fim (B), pelas ruas quando se sabe por quais. */
export function MapaDoTrajeto({ usoId, pontos }: Props) {
  // Needs at least one point. `TrajetoNoUso` shows a note instead of this map when the list is
  // empty.
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({
    vista: { centro: pontos[0]!, zoom: 14 },
    fundo: 'Ruas',
  })
  const { linha, nasVias } = useTrilhaNasVias(`frota-uso:${usoId}`, pontos)
  // Street path first, then `linha` if it has two or more points, then the raw points.
  const caminho = nasVias ?? (linha.length > 1 ? linha : pontos)
  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    const ponta = (ponto: PontoDoRastro, letra: string, dica: string) =>
      L.marker(ponto, {
        icon: L.divIcon({ html: `<span style="${PONTA}">${letra}</span>`, className: '' }),
      }).bindTooltip(`${dica} · ${horaNoTrajeto(pontos)(ponto.em)}`)
    const desenho = L.featureGroup([
      L.polyline([...caminho], { color: '#4f46e5', weight: 4, opacity: 0.85 }),
      ponta(pontos[0]!, 'A', 'Começo'),
      ponta(pontos.at(-1)!, 'B', 'Fim'),
    ]).addTo(mapa)
    // The raw points count too, because the pins sit on them and the street line may not pass
    // there.
    mapa.fitBounds(L.latLngBounds([...caminho, ...pontos]).pad(0.15), { maxZoom: 17 })
    return () => {
      desenho.remove()
    }
  }, [pronto, caminho, pontos])
  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={320}>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
