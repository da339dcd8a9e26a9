import { useEffect, useRef } from 'react'
import type { Posicao } from '@/data/mapa/posicao'
import { type MapaPronto, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'

/** `desenhar` é uma função do módulo: uma nova a cada desenho da tela refaria o caminho. */
export function useCaminhoNoMapa<C extends { pontos: readonly Posicao[] }>(
  pronto: MapaPronto | null,
  caminho: C | null,
  desenhar: (pronto: MapaPronto, caminho: C) => { remove: () => unknown },
) {
  const enquadrado = useRef<unknown>(null)
  useEffect(() => {
    if (!pronto || !caminho) return
    const camada = desenhar(pronto, caminho)
    // As ruas chegam depois: redesenhar a linha não tira o mapa de onde a pessoa o pôs.
    if (enquadrado.current !== caminho.pontos) {
      enquadrado.current = caminho.pontos
      pronto.mapa.fitBounds(pronto.L.latLngBounds([...caminho.pontos]).pad(0.25), { maxZoom: ZOOM_DO_LUGAR })
    }
    return () => {
      camada.remove()
    }
  }, [pronto, caminho, desenhar])
}
