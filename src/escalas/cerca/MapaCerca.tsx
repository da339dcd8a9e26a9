/*
 * Shows a map on which a place and its circular fence are chosen, and hands each change to the
 * parent, which owns the fence. A click, a search result or the device position ends in escolher,
 * which records the point and calls aoMudar; the new cerca prop then redraws the circle. Clicks
 * and device positions also look up an address afterwards, while a search result already brings
 * its own. The radius and blocking controls appear only once there is a fence and soLugar is off.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { resultadoDaPosicao } from '@/data/endereco/geocodeGoogle'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { BuscaNoMapa } from '@/data/mapa/BuscaNoMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { type Posicao, pontoArredondado } from '@/data/mapa/posicao'
import { BRASIL, useMapa, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { CercaDoPosto, EnderecoDoPosto } from '../tipos'
import { cercaNoPonto } from './cerca'
import { enderecoDaSugestao } from './enderecoDoPosto'

interface PropsDaCerca {
  cerca?: CercaDoPosto | null
  /** Onde o mapa abre quando ainda não há cerca. */
  ponto?: Posicao | null
  /** Recebe nulo quando o lugar é tirado do mapa. */
  aoMudar: (cerca: CercaDoPosto | null) => void
  /** Recebe o endereço do ponto escolhido, quando o mapa o conhece. */
  aoAcharEndereco?: (endereco: EnderecoDoPosto) => void
  /** Texto com que a busca de endereço começa. */
  sugestao?: string
  /** Só escolhe o lugar: raio e bloqueio ficam com a tela. */
  soLugar?: boolean
  altura?: number
}

/**
 * Applied when the radius field loses focus, not on each keystroke: typing 25 passes through 2,
 * which has to be accepted for a moment.
 */
const RAIO_MINIMO_M = 10

interface PropsDosControles extends Pick<PropsDaCerca, 'aoMudar' | 'soLugar'> {
  cerca: CercaDoPosto
}

/**
 * An emptied number field yields NaN, which becomes 0 and is displayed as blank, so the user can
 * retype. On leaving the field, anything under 10, including that 0, is raised to 10.
 */
const ControlesDaCerca = ({ cerca, aoMudar, soLugar }: PropsDosControles) => (
  <div className="flex flex-wrap items-end gap-x-6 gap-y-2">
    {!soLugar && (
      <>
        <CampoForm label="Raio da cerca (metros)" className="w-44">
          <CampoTexto
            type="number"
            min={RAIO_MINIMO_M}
            step={10}
            value={cerca.raioM || ''}
            onChange={evento => aoMudar({ ...cerca, raioM: Math.max(0, Math.round(evento.target.valueAsNumber) || 0) })}
            onBlur={() => cerca.raioM < RAIO_MINIMO_M && aoMudar({ ...cerca, raioM: RAIO_MINIMO_M })}
          />
        </CampoForm>
        <LinhaDeMarcar checked={cerca.bloquearFora} aoMudar={bloquearFora => aoMudar({ ...cerca, bloquearFora })}>
          Recusar o registro feito fora da cerca
        </LinhaDeMarcar>
      </>
    )}
    <Botao variante="fantasma" className="ml-auto" onClick={() => aoMudar(null)}>
      Tirar do mapa
    </Botao>
  </div>
)

/** Onde se põe a cerca de um lugar: clicando no mapa, por um endereço ou pela posição do aparelho. */
export function MapaCerca({ cerca, ponto, aoMudar, aoAcharEndereco, sugestao, soLugar, altura = 360 }: PropsDaCerca) {
  // An existing fence wins over ponto; with neither, the view covers BRASIL.
  const inicio = cerca ?? ponto
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({
    vista: inicio ? { centro: inicio, zoom: ZOOM_DO_LUGAR } : BRASIL,
    fundo: 'Satélite',
    camadasAbertas: true,
  })
  // Keeps the very object last chosen, because perguntarEndereco compares by reference and not by
  // coordinates.
  const ultimoPonto = useRef<Posicao>(null)

  const escolher = (novo: Posicao) => {
    ultimoPonto.current = novo
    // cercaNoPonto keeps the current radius and blocking, or starts at 100 m without blocking.
    aoMudar(cercaNoPonto(cerca, novo))
  }
  // Search and device position may land outside the view, so these recentre the map; a click
  // leaves the view where it is.
  const irPara = (novo: Posicao) => {
    escolher(novo)
    mapaRef.current?.setView(novo, ZOOM_DO_LUGAR)
  }
  const perguntarEndereco = async (novo: Posicao) => {
    // Without an aoAcharEndereco callback no lookup is made at all.
    const achado = aoAcharEndereco && (await resultadoDaPosicao(novo.lat, novo.lng))
    // Quem já clicou em outro lugar não quer o endereço do anterior.
    if (achado && ultimoPonto.current === novo) aoAcharEndereco(enderecoDaSugestao(achado, 'mapa'))
  }

  // The effect event reads the cerca and callbacks of the latest render, so the map listener can
  // stay registered while they change. The same novo object goes to both calls, as the reference
  // check needs.
  const aoClicar = useEffectEvent((clicado: Posicao) => {
    const novo = pontoArredondado(clicado)
    escolher(novo)
    perguntarEndereco(novo)
  })

  useEffect(() => {
    if (!pronto) return
    const ouvir = (evento: { latlng: Posicao }) => aoClicar(evento.latlng)
    pronto.mapa.on('click', ouvir)
    return () => {
      // off needs the same function that was given to on, otherwise the old listener would keep
      // answering clicks.
      pronto.mapa.off('click', ouvir)
    }
  }, [pronto])

  // The effect depends on plain numbers, so a new cerca object with equal values, or a change of
  // bloquearFora alone, does not redraw.
  const { lat, lng, raioM } = cerca ?? {}
  useEffect(() => {
    if (!pronto || lat === undefined || lng === undefined) return
    const { L, mapa } = pronto
    const centro = { lat, lng }
    // The first circle has its radius in metres and scales with zoom; the second is measured in
    // pixels and stays visible from afar.
    const desenho = L.layerGroup([
      L.circle(centro, { radius: raioM ?? 0, color: '#fff', weight: 2, fillColor: '#3b82f6', fillOpacity: 0.25 }),
      L.circleMarker(centro, { radius: 7, color: '#fff', weight: 3, fillColor: '#1d4ed8', fillOpacity: 1 }),
    ]).addTo(mapa)
    return () => {
      desenho.remove()
    }
  }, [pronto, lat, lng, raioM])

  return (
    <div className="flex flex-col gap-3">
      <BuscaNoMapa
        sugestao={sugestao}
        aoEscolher={resultado => {
          // Choosing a result also replaces ultimoPonto, so a lookup still pending from an earlier
          // click is dropped.
          irPara({ lat: resultado.lat, lng: resultado.lng })
          aoAcharEndereco?.(enderecoDaSugestao(resultado, 'mapa'))
        }}
        aoLocalizar={posicao => {
          const novo = pontoArredondado(posicao)
          irPara(novo)
          perguntarEndereco(novo)
        }}
      />
      <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={altura}>
        {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
      </MolduraDoMapa>
      {cerca ? (
        <ControlesDaCerca cerca={cerca} aoMudar={aoMudar} soLugar={soLugar} />
      ) : (
        <p className="text-sm text-slate-600">Clique no mapa para marcar o lugar.</p>
      )}
    </div>
  )
}
