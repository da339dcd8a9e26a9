import type { Map as Mapa } from 'leaflet'
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { camadasDeFundo, type NomeDaCamada } from './camadas'
import { carregarLeaflet, type Leaflet } from './leaflet'
import type { Posicao } from './posicao'

interface Vista {
  centro: Posicao
  zoom: number
}

export const BRASIL: Vista = { centro: { lat: -14.24, lng: -51.92 }, zoom: 4 }
export const ZOOM_DO_LUGAR = 17

interface Opcoes {
  /** Lida uma vez, quando o mapa nasce. */
  vista: Vista
  fundo: NomeDaCamada
  /** A chave de camadas fica sempre aberta. */
  camadasAbertas?: boolean
  /** Só com o fundo, e a roda do mouse rola a página em que ele está. */
  simples?: boolean
}

export interface MapaPronto {
  L: Leaflet
  mapa: Mapa
}

interface MapaDaTela {
  divRef: RefObject<HTMLDivElement | null>
  mapaRef: RefObject<Mapa | null>
  pronto: MapaPronto | null
  falhou: boolean
  tentarDeNovo: () => void
}

/** Cria um mapa no elemento quando ele existe e o desfaz quando a tela sai. */
export function useMapa({ vista, fundo, camadasAbertas, simples }: Opcoes): MapaDaTela {
  const divRef = useRef<HTMLDivElement>(null)
  const mapaRef = useRef<Mapa>(null)
  const [pronto, setPronto] = useState<MapaPronto | null>(null)
  const [tentativa, setTentativa] = useState({ numero: 0, falhou: false })

  const criar = useEffectEvent((L: Leaflet, div: HTMLDivElement) => {
    const camadas = camadasDeFundo(L)
    const mapa = L.map(div, {
      center: vista.centro,
      zoom: vista.zoom,
      layers: [camadas[fundo]],
      zoomControl: false,
      scrollWheelZoom: !simples,
    })
    L.control.zoom({ zoomInTitle: 'Aproximar', zoomOutTitle: 'Afastar' }).addTo(mapa)
    if (!simples) L.control.layers(camadas, undefined, { position: 'topright', collapsed: !camadasAbertas }).addTo(mapa)
    mapa.attributionControl.setPrefix(false)
    return mapa
  })

  useEffect(() => {
    let saiu = false
    let relogio: ReturnType<typeof setTimeout>
    carregarLeaflet().then(
      L => {
        if (saiu || !divRef.current) return
        const mapa = criar(L, divRef.current)
        mapaRef.current = mapa
        setPronto({ L, mapa })
        // Numa janela que ainda está abrindo, a caixa nasce com outra medida.
        relogio = setTimeout(() => mapa.invalidateSize(), 150)
      },
      () => {
        if (!saiu) setTentativa({ numero: tentativa.numero, falhou: true })
      },
    )
    return () => {
      saiu = true
      clearTimeout(relogio)
      mapaRef.current?.remove()
      mapaRef.current = null
      setPronto(null)
    }
  }, [tentativa.numero])

  return {
    divRef,
    mapaRef,
    pronto,
    falhou: tentativa.falhou,
    tentarDeNovo: () => setTentativa(({ numero }) => ({ numero: numero + 1, falhou: false })),
  }
}
