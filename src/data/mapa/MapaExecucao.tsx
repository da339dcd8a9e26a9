/*
 * Draws an execution on a Leaflet map: numbered points, the path travelled and a live marker while
 * it is in progress. On each render the component derives points and path from its props and turns
 * them into text, so the drawing effects rerun only when the content differs. Separate effects own
 * the point layer, the line, the live marker and the framing, and they wait for useMapa to deliver
 * a ready map. The marker and the framing share the smoothed position, which is null once the
 * execution is no longer in progress.
 */
import type { LayerGroup, Marker } from 'leaflet'
import { useEffect, useMemo, useRef, useState } from 'react'
import { horaDoInstante } from '../calendario/fuso'
import { AvisoSemMapa } from './AvisoSemMapa'
import {
  caminhoPercorrido,
  type ExecucaoNoMapa,
  emAndamento,
  type PassagemNoMapa,
  type PontoDaExecucao,
  pontosComEstado,
} from './execucao'
import { ESTILO_DA_EXECUCAO, type EstadoDoPonto, iconeDoMovel, iconeDoPonto } from './icones'
import { MolduraDoMapa } from './MolduraDoMapa'
import { juntarLeitura, type Posicao, type PosicaoSuavizada } from './posicao'
import { textoNoMapa } from './textoNoMapa'
import { BRASIL, type MapaPronto, useMapa, ZOOM_DO_LUGAR } from './useMapa'

interface PropsDoMapa<P extends PassagemNoMapa> {
  checkpoints: readonly PontoDaExecucao[]
  execucao: ExecucaoNoMapa<P>
  cobertos?: Iterable<string>
  incompletos?: Iterable<string>
  /** A trilha já encaixada nas ruas; sem ela, vale a do GPS. */
  nasVias?: readonly Posicao[] | null
  /** Como o ponto foi confirmado, em poucas palavras. */
  confirmacaoDoPonto?: (passagem: P) => string
  altura?: 'acompanhamento' | number
}

function porEstiloNaPagina() {
  // The id keeps the style sheet single when several maps are on the page. It is not removed on
  // unmount, since another map may still depend on it.
  if (document.getElementById('mapa-exec-css')) return
  const estilo = document.createElement('style')
  estilo.id = 'mapa-exec-css'
  estilo.textContent = ESTILO_DA_EXECUCAO
  document.head.append(estilo)
}

function usePosicaoSuavizada({ id, ultimaPosicao }: ExecucaoNoMapa): PosicaoSuavizada | null {
  // Keeps the last reading beside the smoothed position it produced, because the next smoothing
  // step starts from that position.
  const [marca, setMarca] = useState({ id, noticia: ultimaPosicao, posicao: juntarLeitura(null, ultimaPosicao) })
  // Compared by value, since a parent may pass a new object holding the same reading; smoothing it
  // twice would shift the position for no reason.
  const mudou = marca.id !== id || marca.noticia?.em !== ultimaPosicao?.em || marca.noticia?.lat !== ultimaPosicao?.lat
  if (!mudou) return marca.posicao
  // A different execution starts from null, so its first position is not blended with the place
  // where the previous one was.
  const posicao = juntarLeitura(marca.id === id ? marca.posicao : null, ultimaPosicao)
  // Setting state during render makes React render again at once. On that pass the stored values
  // match the props, mudou is false and the loop ends.
  setMarca({ id, noticia: ultimaPosicao, posicao })
  return posicao
}

interface PontoDesenhado extends Posicao {
  nome: string
  numero: number
  estado: EstadoDoPonto
  dica: string
}

function desenharPontos({ L, mapa }: MapaPronto, pontos: readonly PontoDesenhado[]): LayerGroup {
  // The next point is raised above its neighbours. Its label sits 18 pixels below the centre, half
  // of its 36 pixel icon; the others use 14, half of 28.
  const marcadores = pontos.map(ponto =>
    L.marker(ponto, {
      icon: L.divIcon(iconeDoPonto(ponto.numero, ponto.estado)),
      title: ponto.dica,
      zIndexOffset: ponto.estado === 'proximo' ? 500 : 0,
    }).bindTooltip(textoNoMapa(ponto.nome), {
      permanent: true,
      direction: 'bottom',
      offset: [0, ponto.estado === 'proximo' ? 18 : 14],
      className: 'mapa-exec-nome',
    }),
  )
  // Grouping the markers lets the caller's cleanup take them off with one remove.
  return L.layerGroup(marcadores).addTo(mapa)
}

/** O marcador anda sem ser refeito, para não piscar a cada leitura. */
function useMarcadorVivo(pronto: MapaPronto | null, onde: Posicao | null, meio: string | undefined, nome: string) {
  const marcador = useRef<Marker>(null)
  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    // The [0, 0] is only a placeholder: the marker is not added to the map here, but by the next
    // effect once a position is known.
    const novo = L.marker([0, 0], { icon: L.divIcon(iconeDoMovel(meio)), title: nome, zIndexOffset: 1000 })
    marcador.current = novo
    return () => {
      novo.removeFrom(mapa)
      marcador.current = null
    }
  }, [pronto, meio, nome])

  // biome-ignore lint/correctness/useExhaustiveDependencies: um marcador refeito por outro meio ou nome precisa ser posto de novo no lugar.
  useEffect(() => {
    // Effects run in the order they are declared, so the ref already holds the new marker here.
    // Swapping the two effects would leave a fresh marker off the map until the next position.
    if (!pronto || !marcador.current) return
    if (onde) marcador.current.setLatLng(onde).addTo(pronto.mapa)
    else marcador.current.removeFrom(pronto.mapa)
  }, [pronto, onde, meio, nome])
}

/** Mostra tudo ao abrir; depois só acompanha a pessoa, e para de acompanhar quando alguém mexe no mapa. */
function useEnquadramento(pronto: MapaPronto | null, lugares: readonly Posicao[], onde: Posicao | null) {
  // Stores which map was framed rather than a plain flag, so a map created anew is framed again.
  const enquadrado = useRef<MapaPronto>(null)
  const solto = useRef(false)

  useEffect(() => {
    if (!pronto) return
    const soltar = () => {
      solto.current = true
    }
    // Leaflet fires dragstart for a drag by the user and not for panTo, so following the person
    // does not switch itself off.
    pronto.mapa.on('dragstart', soltar)
    return () => {
      pronto.mapa.off('dragstart', soltar)
    }
  }, [pronto])

  useEffect(() => {
    // With no places there are no bounds to fit. The first framing stays pending until a point or
    // a path arrives.
    if (!pronto || !lugares.length) return
    const { L, mapa } = pronto
    if (enquadrado.current !== pronto) {
      enquadrado.current = pronto
      // The maximum zoom matters when the places are few or close together, where fitting the
      // bounds alone would zoom in as far as the map goes.
      mapa.fitBounds(L.latLngBounds([...lugares]), { padding: [40, 40], maxZoom: ZOOM_DO_LUGAR })
    } else if (onde && !solto.current && !mapa.getBounds().contains(onde)) mapa.panTo(onde)
  }, [pronto, lugares, onde])
}

/** Uma ronda, rota ou escolta no mapa: os pontos por estado, o caminho feito e onde a pessoa está. */
export function MapaExecucao<P extends PassagemNoMapa>({
  checkpoints,
  execucao,
  cobertos,
  incompletos,
  nasVias,
  confirmacaoDoPonto,
  altura,
}: PropsDoMapa<P>) {
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({ vista: BRASIL, fundo: 'Ruas' })
  const posicao = usePosicaoSuavizada(execucao)
  const onde = emAndamento(execucao) ? posicao : null

  const pontos = pontosComEstado({ checkpoints, execucao, cobertos, incompletos }).map(
    ({ lat, lng, nome, numero, estado, passagem }): PontoDesenhado => {
      // Parts that are missing are filtered out below, so a point without a passage gets no
      // dangling separators.
      const dica = [nome, horaDoInstante(passagem?.em), passagem && confirmacaoDoPonto?.(passagem)]
      return { lat, lng, nome, numero, estado, dica: dica.filter(Boolean).join(' · ') }
    },
  )
  // Quem chama monta as listas a cada desenho da tela; o mapa só é refeito quando o que ele mostra muda.
  const pontosEmTexto = JSON.stringify(pontos)
  // Only the coordinates go into the text: a reading that changes nothing but its time or accuracy
  // does not redraw the line.
  const caminhoEmTexto = JSON.stringify(
    caminhoPercorrido(execucao, nasVias, onde).map(({ lat, lng }) => ({ lat, lng })),
  )
  // Equal text returns the same array, and that stable reference is what the effects below
  // compare.
  const desenhados = useMemo<PontoDesenhado[]>(() => JSON.parse(pontosEmTexto), [pontosEmTexto])
  const caminho = useMemo<Posicao[]>(() => JSON.parse(caminhoEmTexto), [caminhoEmTexto])
  const lugares = useMemo(() => [...desenhados, ...caminho], [desenhados, caminho])

  useEffect(porEstiloNaPagina, [])

  useEffect(() => {
    if (!pronto) return
    const camada = desenharPontos(pronto, desenhados)
    return () => {
      camada.remove()
    }
  }, [pronto, desenhados])

  useEffect(() => {
    // A line needs at least two positions; a single one is already shown by its marker.
    if (!pronto || caminho.length < 2) return
    const linha = pronto.L.polyline(caminho, { color: '#4f46e5', weight: 4, opacity: 0.8, interactive: false })
    linha.addTo(pronto.mapa)
    return () => {
      linha.remove()
    }
  }, [pronto, caminho])

  useMarcadorVivo(pronto, onde, execucao.modoDeslocamento, execucao.funcionarioNome ?? '')
  useEnquadramento(pronto, lugares, onde)

  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={altura}>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
