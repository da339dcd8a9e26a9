import type { Marker } from 'leaflet'
import { useEffect, useMemo, useRef } from 'react'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { BRASIL, type MapaPronto, useMapa, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'
import { balao, pilula } from '@/rondas/equipe/mapa/marcadores'
import { useCaminhoNoMapa } from '@/rondas/equipe/mapa/useCaminhoNoMapa'
import { usePosicoesSuavizadas } from '@/rondas/equipe/mapa/usePosicoesSuavizadas'
import type { EquipeDoPosto } from '../tipos'
import { type CaminhoNoMapa, desenharCaminho } from './desenharCaminho'
import { corDoTempoSemNoticia, iniciaisNoMapa, minutosSemNoticia } from './textosDaEquipe'

interface Props {
  postos: readonly EquipeDoPosto[]
  agora: number
  cor: string
  caminho: CaminhoNoMapa | null
}

const forte = (texto: string) => ({ texto, classe: 'font-semibold' })

function useAreasDosPostos(pronto: MapaPronto | null, { postos, cor }: Props) {
  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    const camada = L.layerGroup(
      postos.flatMap(({ nome, cerca }) =>
        cerca
          ? [
              L.circle(cerca, { radius: cerca.raioM, color: cor, weight: 2, fillOpacity: 0.08 }).bindPopup(
                balao(forte(`Posto ${nome}`), 'área do posto'),
              ),
              L.marker(cerca, {
                icon: L.divIcon(pilula(nome, '#334155', 'top:-26px')),
                interactive: false,
                keyboard: false,
              }),
            ]
          : [],
      ),
    ).addTo(mapa)
    return () => {
      camada.remove()
    }
  }, [pronto, postos, cor])
}

/** Cada marcador anda sem ser refeito: o balão aberto continua aberto quando chega uma posição. */
function usePessoas(pronto: MapaPronto | null, { postos, agora }: Props) {
  const pessoas = useMemo(
    () => postos.flatMap(posto => posto.pessoas.map(pessoa => ({ ...pessoa, uid: pessoa.chave }))),
    [postos],
  )
  const suavizadas = usePosicoesSuavizadas(pessoas)
  const marcadores = useRef(new Map<string, Marker>())

  useEffect(() => {
    const daqui = marcadores.current
    return () => {
      if (pronto) daqui.clear()
    }
  }, [pronto])

  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    const faltam = new Set(marcadores.current.keys())
    for (const pessoa of pessoas) {
      const { chave, nome, papel, precisaoM } = pessoa
      faltam.delete(chave)
      const minutos = minutosSemNoticia(pessoa, agora)
      const onde = suavizadas.get(chave) ?? pessoa
      let marcador = marcadores.current.get(chave)
      if (!marcador) {
        marcador = L.marker(onde, { title: nome, zIndexOffset: 1000 }).bindPopup('')
        marcadores.current.set(chave, marcador)
      }
      marcador.setLatLng(onde).setIcon(L.divIcon(pilula(iniciaisNoMapa(nome), corDoTempoSemNoticia(minutos))))
      marcador.setPopupContent(
        balao(forte(nome), `${papel} · há ${minutos} min${precisaoM ? ` · ±${Math.round(precisaoM)}m` : ''}`),
      )
      marcador.addTo(mapa)
    }
    for (const chave of faltam) {
      marcadores.current.get(chave)?.remove()
      marcadores.current.delete(chave)
    }
  }, [pronto, pessoas, suavizadas, agora])
}

/** Só da primeira vez: depois, o mapa fica onde a pessoa o pôs. */
function usePrimeiroEnquadramento(pronto: MapaPronto | null, postos: readonly EquipeDoPosto[]) {
  const enquadrado = useRef<MapaPronto>(null)
  useEffect(() => {
    if (!pronto || enquadrado.current === pronto) return
    const { L, mapa } = pronto
    const cantos = postos.flatMap(({ cerca, pessoas }) => [
      ...(cerca ? [L.latLng(cerca).toBounds(2 * cerca.raioM)] : []),
      ...pessoas.map(pessoa => L.latLngBounds([pessoa, pessoa])),
    ])
    if (!cantos.length) return
    enquadrado.current = pronto
    const tudo = cantos.reduce((junto, canto) => junto.extend(canto), L.latLngBounds([]))
    mapa.fitBounds(tudo.pad(0.3), { maxZoom: ZOOM_DO_LUGAR })
  }, [pronto, postos])
}

export function MapaDosPostos(props: Props) {
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({ vista: BRASIL, fundo: 'Ruas' })
  useAreasDosPostos(pronto, props)
  usePessoas(pronto, props)
  usePrimeiroEnquadramento(pronto, props.postos)
  useCaminhoNoMapa(pronto, props.caminho, desenharCaminho)
  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef}>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
