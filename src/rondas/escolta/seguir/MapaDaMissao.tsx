/*
 * Draws a mission on a Leaflet map as three separate drawings: the plan, the travelled trail and
 * the vehicle. useMapa supplies the ready map, and each drawing has an effect that adds it and
 * returns the function that removes it, so a new position does not redraw the route. A last effect
 * frames what is known a single time, then leaves pan and zoom to the user.
 */
import type { LayerGroup } from 'leaflet'
import { useEffect, useMemo, useRef } from 'react'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import type { LeituraDePosicao, Posicao } from '@/data/mapa/posicao'
import { textoNoMapa } from '@/data/mapa/textoNoMapa'
import { type MapaPronto, useMapa } from '@/data/mapa/useMapa'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { corredorVigiado } from '../rota'
import type { Escolta, LugarDaEscolta } from '../tipos'

const VISTA = { centro: { lat: -22.9, lng: -43.2 }, zoom: 10 }
const COR = { origem: '#15803d', destino: '#b91c1c', ponto: '#4f46e5', rota: '#4f46e5', trilha: '#0f172a' }

/**
 * Compares with null instead of testing truthiness, so a coordinate of 0 still counts as a place;
 * it also narrows the type for the Leaflet calls.
 */
const noMapa = <L extends LugarDaEscolta>(lugar: L): lugar is L & Posicao => lugar.lat !== null && lugar.lng !== null

interface Marca {
  letra: string | number
  cor: string
  dica: string
  cheia?: boolean
}

/**
 * With cheia false the colours swap: white inside, with cor on the border and the letter.
 */
function marca({ L }: MapaPronto, onde: Posicao, { letra, cor, dica, cheia = true }: Marca) {
  const estilo = cheia ? `background:${cor};color:#fff` : `background:#fff;color:${cor}`
  const html = `<span style="display:grid;place-items:center;width:26px;height:26px;border-radius:50%;border:3px solid ${cheia ? '#fff' : cor};font-weight:700;font-size:12px;box-shadow:0 1px 4px rgb(15 23 42 / 0.45);${estilo}">${letra}</span>`
  return L.marker(onde, { icon: L.divIcon({ html, className: '', iconSize: [26, 26] }) }).bindTooltip(textoNoMapa(dica))
}

/** Quantos pontos da tela valem estes metros, naquela latitude e naquele zoom. */
const metrosNaTela = (metros: number, lat: number, zoom: number): number =>
  metros / ((156_543.033_92 * Math.cos((lat * Math.PI) / 180)) / 2 ** zoom)

/**
 * Being outside the corridor wins over the status, so a vehicle in em_rota still turns red;
 * otherwise em_rota is green and the other statuses are grey.
 */
const corDaViatura = ({ ultimaPosicao, status }: Escolta): string => {
  if (ultimaPosicao?.foraCorredor) return '#b91c1c'
  return status === 'em_rota' ? '#15803d' : '#64748b'
}

/** O que muda pouco: a rota, o corredor e os lugares. */
function desenharPlano(pronto: MapaPronto, { rota, config, origem, destino, pontos, pontosCumpridos }: Escolta) {
  const { L, mapa } = pronto
  const camadas: LayerGroup = L.featureGroup()
  const [primeiro] = rota.pontos
  // Stays a no-op when there is no watched corridor, so the zoom listener can be added and removed
  // without a condition.
  let alargar = () => {}
  if (primeiro && rota.pontos.length > 1) {
    const traco = corredorVigiado(rota) ? {} : { dashArray: '8 8' }
    if (corredorVigiado(rota)) {
      const corredor = L.polyline(rota.pontos, { color: COR.rota, opacity: 0.15, interactive: false })
      // Leaflet weights are in pixels, so the metres are converted again at the current zoom,
      // using the latitude of the route's first point. On the equator at zoom 16 a pixel is about
      // 2.39 m, so 500 m gives a weight near 209; at zoom 15 it is half that.
      alargar = () => corredor.setStyle({ weight: metrosNaTela(config.corredorM, primeiro[0], mapa.getZoom()) })
      alargar()
      camadas.addLayer(corredor)
    }
    camadas.addLayer(L.polyline(rota.pontos, { color: COR.rota, weight: 3, interactive: false, ...traco }))
  }
  const nomeDe = ({ nome, endereco }: LugarDaEscolta) => nome || endereco
  if (noMapa(origem))
    camadas.addLayer(marca(pronto, origem, { letra: 'A', cor: COR.origem, dica: `Origem: ${nomeDe(origem)}` }))
  for (const [i, ponto] of pontos.entries()) {
    // A point without coordinates is skipped but keeps its number, because i runs over the full
    // list: if the second of three has none, the map shows 1 and 3.
    if (!noMapa(ponto)) continue
    const cumprido = pontosCumpridos.includes(ponto.id)
    const cor = cumprido ? COR.origem : COR.ponto
    const dica = `${ponto.nome || `Ponto ${i + 1}`}${cumprido ? ' — cumprido' : ''}`
    camadas.addLayer(L.circle(ponto, { radius: ponto.raioM, color: cor, weight: 1, interactive: false }))
    camadas.addLayer(marca(pronto, ponto, { letra: i + 1, cor: COR.ponto, dica, cheia: cumprido }))
  }
  if (noMapa(destino))
    camadas.addLayer(marca(pronto, destino, { letra: 'B', cor: COR.destino, dica: `Destino: ${nomeDe(destino)}` }))
  camadas.addTo(mapa)
  // Leaflet's off needs the very function given to on, so alargar must not be reassigned after
  // this line.
  mapa.on('zoomend', alargar)
  return () => {
    mapa.off('zoomend', alargar)
    camadas.remove()
  }
}

interface Props {
  escolta: Escolta
  trilha: readonly LeituraDePosicao[]
}

export function MapaDaMissao({ escolta, trilha }: Props) {
  const { divRef, mapaRef, pronto, falhou, tentarDeNovo } = useMapa({ vista: VISTA, fundo: 'Ruas' })
  const { linha, nasVias } = useTrilhaNasVias(`escolta:${escolta.id}`, trilha)
  const caminho = nasVias ?? linha
  const { ultimaPosicao } = escolta
  const enquadrado = useRef(false)

  // A cada posição nova chega uma missão nova: o plano só se redesenha quando ele mesmo muda.
  const { rota, config, origem, destino, pontos, pontosCumpridos } = escolta
  // Strings compare by value, so a new escolta object carrying the same plan gives the same text
  // and the memo keeps the old plano.
  const planoEmTexto = JSON.stringify({ rota, config, origem, destino, pontos, pontosCumpridos })
  // Holds just the six fields above despite the cast; if desenharPlano is to read another one, it
  // must be added to that list first.
  const plano = useMemo(() => JSON.parse(planoEmTexto) as Escolta, [planoEmTexto])

  useEffect(() => (pronto ? desenharPlano(pronto, plano) : undefined), [pronto, plano])

  useEffect(() => {
    if (!pronto || caminho.length < 2) return
    const { L, mapa } = pronto
    const desenho = L.layerGroup(
      [
        { color: '#fff', weight: 6 },
        { color: COR.trilha, weight: 3 },
      ].map(estilo => L.polyline([...caminho], { ...estilo, interactive: false })),
    ).addTo(mapa)
    return () => {
      desenho.remove()
    }
  }, [pronto, caminho])

  const cor = corDaViatura(escolta)
  const { lat, lng, foraCorredor } = ultimaPosicao ?? {}
  useEffect(() => {
    if (!pronto || lat === undefined || lng === undefined) return
    const { L, mapa } = pronto
    const viatura = L.circleMarker(
      { lat, lng },
      { radius: 9, color: '#fff', weight: 3, fillColor: cor, fillOpacity: 1 },
    )
      .bindTooltip(`Viatura${foraCorredor ? ' — fora do corredor' : ''}`)
      .addTo(mapa)
    return () => {
      viatura.remove()
    }
  }, [pronto, lat, lng, foraCorredor, cor])

  useEffect(() => {
    if (!pronto || enquadrado.current) return
    const lugares: [number, number][] = [plano.origem, ...plano.pontos, plano.destino]
      .filter(noMapa)
      .map(lugar => [lugar.lat, lugar.lng])
    const tudo = [...lugares, ...plano.rota.pontos, ...caminho.map(p => [p.lat, p.lng] as [number, number])]
    if (lat !== undefined && lng !== undefined) tudo.push([lat, lng])
    if (!tudo.length) return
    // Set after the empty check, so a mission with nothing to show yet is framed when its first
    // coordinates arrive; later positions no longer move the view.
    enquadrado.current = true
    pronto.mapa.fitBounds(pronto.L.latLngBounds(tudo), { padding: [30, 30], maxZoom: 16 })
  }, [pronto, plano, caminho, lat, lng])

  return (
    <MolduraDoMapa divRef={divRef} mapaRef={mapaRef} altura={360}>
      {falhou && <AvisoSemMapa aoTentar={tentarDeNovo} />}
    </MolduraDoMapa>
  )
}
