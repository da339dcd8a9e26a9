/*
 * Draws the patrol's points on a map and reports clicks and drags to the parent, which owns the
 * list. Nothing is stored here: a click or drag calls a callback, the parent passes back new
 * points, and an effect redraws them. The effects wait for the map to be ready, and those that add
 * listeners or layers undo them on cleanup.
 */
import { useEffect, useEffectEvent } from 'react'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { BuscaNoMapa } from '@/data/mapa/BuscaNoMapa'
import { iconeDoPonto } from '@/data/mapa/icones'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { type Posicao, pontoArredondado } from '@/data/mapa/posicao'
import { BRASIL, useMapa, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'
import type { PontoDeRonda } from '../tipos'

interface Props {
  pontos: readonly PontoDeRonda[]
  /** Onde o posto fica, para o mapa abrir lá antes do primeiro ponto. */
  posto: Posicao | null | undefined
  aoMarcar: (onde: Posicao) => void
  aoMover: (id: string, onde: Posicao) => void
}

/** Marca-se um ponto clicando no mapa, e muda-se de lugar arrastando. */
export function MapaDePontos({ pontos, posto, aoMarcar, aoMover }: Props) {
  // The first point wins over the post; with neither, the view opens on the whole country.
  const inicio = pontos[0] ?? posto
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({
    vista: inicio ? { centro: inicio, zoom: ZOOM_DO_LUGAR } : BRASIL,
    fundo: 'Satélite',
  })
  // Effect events read the latest callbacks, so the listeners need not be registered again on each
  // render. Both round the position before it leaves the map.
  const marcar = useEffectEvent((onde: Posicao) => aoMarcar(pontoArredondado(onde)))
  const mover = useEffectEvent((id: string, onde: Posicao) => aoMover(id, pontoArredondado(onde)))
  // Moves the view without adding a point; the user still has to click.
  const irPara = (onde: Posicao) => mapaRef.current?.setView(onde, ZOOM_DO_LUGAR)

  useEffect(() => {
    if (!pronto) return
    const ouvir = ({ latlng }: { latlng: Posicao }) => marcar(latlng)
    pronto.mapa.on('click', ouvir)
    return () => {
      pronto.mapa.off('click', ouvir)
    }
  }, [pronto])

  // Comparing the coordinates instead of the posto object avoids recentring when a new object
  // brings the same place. Once a point exists, changing the post no longer moves the view.
  const semPontos = !pontos.length
  const { lat, lng } = posto ?? {}
  useEffect(() => {
    if (pronto && semPontos && lat !== undefined && lng !== undefined) pronto.mapa.setView({ lat, lng }, ZOOM_DO_LUGAR)
  }, [pronto, semPontos, lat, lng])

  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    // The whole layer is rebuilt when the points change, and cleanup removes the old one,
    // otherwise circles and markers would pile up.
    const desenho = L.layerGroup(
      pontos.flatMap(({ id, nome, lat, lng, raioM, ordem }) => {
        const area = L.circle({ lat, lng }, { radius: raioM, color: '#fff', weight: 2, fillColor: '#3b82f6' })
        const marca = L.marker({ lat, lng }, { icon: L.divIcon(iconeDoPonto(ordem, 'pendente')), title: nome })
        marca.options.draggable = true
        // Reports once, on release; the circle catches up when the new points come back.
        marca.on('dragend', () => mover(id, marca.getLatLng()))
        return [area, marca]
      }),
    ).addTo(mapa)
    return () => {
      desenho.remove()
    }
  }, [pronto, pontos])

  return (
    <div className="flex flex-col gap-3">
      <BuscaNoMapa aoEscolher={irPara} aoLocalizar={irPara} />
      <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={360}>
        {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
      </MolduraDoMapa>
    </div>
  )
}
