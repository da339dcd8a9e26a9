/*
 * Draws the team's live positions on a Leaflet map, along with one person's route when there is
 * one. Positions are smoothed first: the smoothed point places the marker and its error circle,
 * while the raw position feeds the icon and the popup text. The Leaflet objects live in a ref,
 * outside React's rendering, and effects create, move and remove them by uid. Nothing is drawn
 * until the map is ready.
 */
import type { Circle, Marker } from 'leaflet'
import { useEffect, useEffectEvent, useRef } from 'react'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { BRASIL, type MapaPronto, useMapa, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'
import { type Bateria, frescorDa } from '../situacaoDaPosicao'
import type { TrajetoDaPessoa } from '../useTrajeto'
import { desenharTrajeto } from './desenharTrajeto'
import { balaoDaPessoa, COR_DO_FRESCOR, iconeDaPessoa } from './marcadores'
import { useCaminhoNoMapa } from './useCaminhoNoMapa'
import { usePosicoesSuavizadas } from './usePosicoesSuavizadas'

/** De mais longe do que isto, ninguém está a olhar para um lugar: o mapa mostra a equipe inteira. */
const ZOOM_DE_LONGE = 5
/**
 * Below this the circle stays on the map but fully transparent: 7.9 hides it, 8 shows it.
 */
const IMPRECISAO_QUE_SE_MOSTRA_M = 8

interface Props {
  posicoes: readonly PosicaoAoVivo[]
  baterias: ReadonlyMap<string, Bateria>
  agora: number
  escolhida: string
  aoEscolher: (uid: string) => void
  trajeto: TrajetoDaPessoa | null
}

interface Desenhada {
  marcador: Marker
  erro: Circle
}

/** Cada marcador anda sem ser refeito: o balão aberto continua aberto quando chega uma posição. */
function useMarcadoresDaEquipe(pronto: MapaPronto | null, props: Props) {
  const { posicoes, baterias, agora, escolhida } = props
  const suavizadas = usePosicoesSuavizadas(posicoes)
  const desenhadas = useRef(new Map<string, Desenhada>())
  // The click handler is bound once, when the marker is created, so it goes through an effect
  // event to reach the latest callback instead of the one from that render.
  const escolher = useEffectEvent(props.aoEscolher)

  useEffect(() => {
    const daqui = desenhadas.current
    // O mapa que saiu levou os marcadores com ele.
    return () => {
      // Without this, a new map would find the old entries and move markers that belong to the
      // previous one instead of adding its own.
      if (pronto) daqui.clear()
    }
  }, [pronto])

  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    // Starts with the uids already drawn; those placed again are struck off, and the rest are
    // removed at the end. Someone without a smoothed point is skipped before that, so an existing
    // marker of theirs goes too.
    const faltam = new Set(desenhadas.current.keys())
    for (const posicao of posicoes) {
      const { uid, nome } = posicao
      const onde = suavizadas.get(uid)
      if (!onde) continue
      faltam.delete(uid)
      const icon = L.divIcon(iconeDaPessoa(posicao, agora, uid === escolhida))
      let desenhada = desenhadas.current.get(uid)
      if (!desenhada) {
        const marcador = L.marker(onde, { icon, title: nome, zIndexOffset: 1000 }).bindPopup('').addTo(mapa)
        marcador.on('click', () => escolher(uid))
        desenhada = { marcador, erro: L.circle(onde, { radius: 0, interactive: false, weight: 1 }).addTo(mapa) }
        desenhadas.current.set(uid, desenhada)
      }
      const { marcador, erro } = desenhada
      marcador.setLatLng(onde).setIcon(icon)
      marcador.setPopupContent(balaoDaPessoa(posicao, baterias.get(uid), agora))
      const precisao = onde.precisaoM ?? 0
      const visivel = precisao >= IMPRECISAO_QUE_SE_MOSTRA_M
      erro.setLatLng(onde).setRadius(precisao)
      erro.setStyle({
        color: COR_DO_FRESCOR[frescorDa(posicao, agora)],
        opacity: visivel ? 0.35 : 0,
        fillOpacity: visivel ? 0.08 : 0,
      })
    }
    for (const uid of faltam) {
      const { marcador, erro } = desenhadas.current.get(uid)!
      marcador.remove()
      erro.remove()
      desenhadas.current.delete(uid)
    }
  }, [pronto, posicoes, suavizadas, baterias, agora, escolhida])

  useEffect(() => {
    // Once the zoom is above 5, new positions no longer reframe the map, so the view a person
    // chose is kept.
    if (!pronto || !suavizadas.size || pronto.mapa.getZoom() > ZOOM_DE_LONGE) return
    const { L, mapa } = pronto
    mapa.fitBounds(L.latLngBounds([...suavizadas.values()]).pad(0.3), { maxZoom: ZOOM_DO_LUGAR })
  }, [pronto, suavizadas])

  // Quem se escolheu na lista pode estar fora do que se vê.
  const mostrar = useEffectEvent((uid: string) => {
    const onde = suavizadas.get(uid)
    if (pronto && onde && !pronto.mapa.getBounds().contains(onde)) pronto.mapa.panTo(onde)
  })
  // Depends on the chosen uid alone: later positions of the same person do not drag the map along.
  useEffect(() => mostrar(escolhida), [escolhida])
}

export function MapaDaEquipe(props: Props) {
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({ vista: BRASIL, fundo: 'Ruas' })
  useMarcadoresDaEquipe(pronto, props)
  useCaminhoNoMapa(pronto, props.trajeto, desenharTrajeto)
  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef}>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
