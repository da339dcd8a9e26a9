/*
 * Draws the places of the mission on a map and draws them again whenever the mission changes.
 * `useMapa` delivers the map when it is ready, `marcasDaEscolta` gives the marks, and an effect
 * puts them in a single layer that its cleanup removes before the next one is added.
 */
import { useEffect, useMemo, useRef } from 'react'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { textoNoMapa } from '@/data/mapa/textoNoMapa'
import { useMapa } from '@/data/mapa/useMapa'
import type { EscoltaParaOCliente } from './acompanharEscolta'
import { marcasDaEscolta } from './marcasDaEscolta'

const VISTA = { centro: { lat: -22.9, lng: -43.2 }, zoom: 10 }
const ZOOM_DE_UM_SO = 14
const BOLA = 'grid! size-7 place-items-center rounded-full border-2 border-white text-xs font-bold text-white shadow'

export function MapaDoCliente({ escolta }: { escolta: EscoltaParaOCliente }) {
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({ vista: VISTA, fundo: 'Ruas', simples: true })
  const marcas = useMemo(() => marcasDaEscolta(escolta), [escolta])
  /** Quem já moveu o mapa não o perde a cada notícia. */
  const enquadrado = useRef(false)

  useEffect(() => {
    // Returning before `enquadrado` is touched leaves the first framing for the moment when there
    // is a mark to frame.
    if (!pronto || !marcas.length) return
    const { L, mapa } = pronto
    // `letra` and `cor` enter the HTML as they are, being fixed texts from `marcasDaEscolta`;
    // `dica` carries typed names and goes through `textoNoMapa`.
    const desenho = L.featureGroup(
      marcas.map(({ lat, lng, letra, cor, dica }) =>
        L.marker([lat, lng], {
          icon: L.divIcon({ html: `<span class="${BOLA} ${cor}">${letra}</span>`, className: '', iconSize: [28, 28] }),
        }).bindTooltip(textoNoMapa(dica)),
      ),
    ).addTo(mapa)
    if (!enquadrado.current) {
      enquadrado.current = true
      const [unica] = marcas
      // One mark has bounds without area, which say nothing about a useful zoom, so it gets a
      // fixed one.
      if (marcas.length === 1) mapa.setView(unica!, ZOOM_DE_UM_SO)
      else mapa.fitBounds(desenho.getBounds(), { padding: [36, 36] })
    }
    return () => {
      desenho.remove()
    }
  }, [pronto, marcas])

  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={320} semTelaCheia>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
