/*
 * Draws the client's posts, the people on duty and one person's chosen path on a Leaflet map.
 * useMap yields pronto once the map exists, and each hook waits for it and looks after its own
 * layers, so new positions do not redraw the post areas unless postos itself changes. People's
 * markers live in a ref and are moved in place, while areas and names are rebuilt whole. The first
 * framing happens once per map.
 */
import type { Bounds, Marker } from 'leaflet'
import { useEffect, useMemo, useRef } from 'react'
import { AvisoSemMapa } from '@/data/mapa/AvisoSemMapa'
import { MolduraDoMapa } from '@/data/mapa/MolduraDoMapa'
import { BRASIL, type MapaPronto, useMapa, ZOOM_DO_LUGAR } from '@/data/mapa/useMapa'
import { balao, pilula } from '@/rondas/equipe/mapa/marcadores'
import { useCaminhoNoMapa } from '@/rondas/equipe/mapa/useCaminhoNoMapa'
import { usePosicoesSuavizadas } from '@/rondas/equipe/mapa/usePosicoesSuavizadas'
import type { EquipeDoPosto } from '../tipos'
import { type CaminhoNoMapa, desenharCaminho } from './desenharCaminho'
import { corDaPessoa, iniciaisNoMapa, minutosSemNoticia } from './textosDaEquipe'

interface Props {
  postos: readonly EquipeDoPosto[]
  agora: number
  cor: string
  caminho: CaminhoNoMapa | null
}

const forte = (texto: string) => ({ texto, classe: 'font-semibold' })

const COR_DO_POSTO = '#334155'
/** Quanto o nome do posto fica acima do centro dele. */
const ACIMA = 26

/** O nome que cairia em cima de outro fica num ponto, e aparece a quem toca nele. */
function arrumarNomes({ L, mapa }: MapaPronto, nomes: readonly { nome: string; marcador: Marker }[]): void {
  // Holds the boxes of names already written out. Names are tried in list order, so when two
  // collide the earlier one keeps its text.
  const escritos: Bounds[] = []
  for (const { nome, marcador } of nomes) {
    // The full name goes back first, even if the last pass shrank it to a dot: its size can be
    // measured only while it is written out.
    marcador.setIcon(L.divIcon(pilula(nome, COR_DO_POSTO, `top:-${ACIMA}px`)))
    const escrito = marcador.getElement()?.firstElementChild as HTMLElement | null | undefined
    // A marker that is not on the map has no element, and so nothing to measure.
    if (!escrito) continue
    // Pela conta do mapa: o que se vê ainda está a caminho do lugar novo.
    const centro = mapa.latLngToContainerPoint(marcador.getLatLng()).subtract([0, ACIMA])
    const metade = L.point(escrito.offsetWidth, escrito.offsetHeight).divideBy(2)
    const caixa = L.bounds(centro.subtract(metade), centro.add(metade))
    // A name reduced to a dot does not enter escritos, so it does not push out the names after it.
    if (escritos.some(outra => outra.overlaps(caixa)))
      marcador.setIcon(L.divIcon(pilula('', COR_DO_POSTO, 'min-width:18px;height:18px;padding:0')))
    else escritos.push(caixa)
  }
}

function useAreasDosPostos(pronto: MapaPronto | null, { postos, cor }: Props) {
  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    // Posts without a cerca get neither area nor name, though their people still appear.
    const comCerca = postos.flatMap(({ nome, cerca }) => (cerca ? [{ nome, cerca }] : []))
    const balaoDo = (nome: string) => balao(forte(`Posto ${nome}`), 'área do posto')
    const nomes = comCerca.map(({ nome, cerca }) => ({
      nome,
      // Sem ícone, entraria no mapa com o da biblioteca, que aqui não existe.
      marcador: L.marker(cerca, { icon: L.divIcon(), title: nome, keyboard: false }).bindPopup(balaoDo(nome)),
    }))
    const areas = comCerca.map(({ nome, cerca }) =>
      L.circle(cerca, { radius: cerca.raioM, color: cor, weight: 2, fillOpacity: 0.08 }).bindPopup(balaoDo(nome)),
    )
    const camada = L.layerGroup([...areas, ...nomes.map(({ marcador }) => marcador)]).addTo(mapa)
    const arrumar = () => arrumarNomes(pronto, nomes)
    // Has to come after addTo(mapa), since the sizes are read from elements already on the page.
    arrumar()
    // Zooming changes the pixel distance between posts and can make names collide or come apart;
    // dragging moves them together, so it needs no new pass.
    mapa.on('zoomend', arrumar)
    // Without removing both, each new postos would leave behind another listener and another set
    // of circles.
    return () => {
      mapa.off('zoomend', arrumar)
      camada.remove()
    }
  }, [pronto, postos, cor])
}

const LADO_DA_PILULA = 30

/**
 * Cada marcador anda sem ser refeito: o balão aberto continua aberto quando chega uma posição. Diz também quem está debaixo
 * do que se tocou.
 */
function usePessoas(pronto: MapaPronto | null, { postos, agora }: Props) {
  // The list keeps its identity while postos does, so a tick of agora alone does not hand the
  // smoothing a new array. The uid repeats chave because the smoothed positions are looked up by
  // chave below.
  const pessoas = useMemo(
    () => postos.flatMap(posto => posto.pessoas.map(pessoa => ({ ...pessoa, uid: pessoa.chave }))),
    [postos],
  )
  const suavizadas = usePosicoesSuavizadas(pessoas)
  const marcadores = useRef(new Map<string, Marker>())

  useEffect(() => {
    const daqui = marcadores.current
    return () => {
      // The markers belong to the map being left. Forgetting them makes the next map create its
      // own, instead of moving ones tied to the old map.
      if (pronto) daqui.clear()
    }
  }, [pronto])

  useEffect(() => {
    if (!pronto) return
    const { L, mapa } = pronto
    // Starts with everyone already drawn; each person still present is struck off, and whoever
    // remains at the end is removed from the map.
    const faltam = new Set(marcadores.current.keys())
    // Until there is a smoothed position for the person, the reported one serves.
    const ondeEsta = (pessoa: (typeof pessoas)[number]) => suavizadas.get(pessoa.chave) ?? pessoa
    const linhas = (pessoa: (typeof pessoas)[number]) => {
      const { nome, papel, precisaoM } = pessoa
      const precisao = precisaoM ? ` · ±${Math.round(precisaoM)}m` : ''
      return [forte(nome), `${papel} · há ${minutosSemNoticia(pessoa, agora)} min${precisao}`]
    }
    for (const pessoa of pessoas) {
      const { chave, nome } = pessoa
      faltam.delete(chave)
      const onde = ondeEsta(pessoa)
      let marcador = marcadores.current.get(chave)
      if (!marcador) {
        // The offset of 1000 puts people above the names of the posts; the ends of the path use
        // 3000 and stay above people.
        marcador = L.marker(onde, { title: nome, zIndexOffset: 1000 }).bindPopup('')
        marcadores.current.set(chave, marcador)
      }
      marcador.setLatLng(onde).setIcon(L.divIcon(pilula(iniciaisNoMapa(nome), corDaPessoa(pessoa, agora))))
      // As a function, the content is worked out when the balloon opens or updates, so the overlap
      // is measured at the zoom of that moment.
      marcador.getPopup()?.setContent(() => {
        const lugar = mapa.latLngToContainerPoint(onde)
        // Centres less than 30 pixels apart count as covered: at 20 pixels the other person joins
        // the balloon, at 30 they do not.
        const cobertas = pessoas.filter(
          outra => outra !== pessoa && lugar.distanceTo(mapa.latLngToContainerPoint(ondeEsta(outra))) < LADO_DA_PILULA,
        )
        return balao(...[pessoa, ...cobertas].flatMap(linhas))
      })
      // Adding a marker that is already on the map changes nothing, so new and old ones take the
      // same path.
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
  // Keeps the map that was framed rather than a yes or no, so another map gets its own first
  // framing.
  const enquadrado = useRef<MapaPronto>(null)
  useEffect(() => {
    if (!pronto || enquadrado.current === pronto) return
    const { L, mapa } = pronto
    // toBounds takes the full side of the square, hence twice the radius: a 150 m area gives a 300
    // m box around it. A person is a box of no size.
    const cantos = postos.flatMap(({ cerca, pessoas }) => [
      ...(cerca ? [L.latLng(cerca).toBounds(2 * cerca.raioM)] : []),
      ...pessoas.map(pessoa => L.latLngBounds([pessoa, pessoa])),
    ])
    // Leaves without marking the map as framed, so the first reading that brings something to show
    // still gets its framing.
    if (!cantos.length) return
    enquadrado.current = pronto
    const tudo = cantos.reduce((junto, canto) => junto.extend(canto), L.latLngBounds([]))
    // The zoom limit matters when a single person is all there is: a box of no size would
    // otherwise ask for the closest zoom available.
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
