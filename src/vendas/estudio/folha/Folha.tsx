/*
 * Shows the slide being edited and turns pointer gestures into changes to the deck. The slide is
 * an HTML string drawn at full size and scaled by the zoom; frames, handles and guides form a
 * separate layer over it. A press selects and may open a drag, kept in a ref; moves recompute
 * positions from the starting geometry and show a preview; release applies the last positions to
 * the deck of that moment. A click on a text space that was already active opens writing in place,
 * and the drawing stays frozen until that ends.
 */
import { RotateCw } from 'lucide-react'
import {
  type CSSProperties,
  type MouseEvent,
  type PointerEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { htmlDoSlide } from '../../apresentacao/comporSlide'
import { estiloEmObjeto } from '../../apresentacao/estudio'
import { formatosDoDeck } from '../../apresentacao/formatos'
import { variaveisDoTema } from '../../apresentacao/temas'
import type { ContextoDoDeck, DeckDaApresentacao, ElementoLivre, GeometriaDoElemento } from '../../apresentacao/tipos'
import { layoutsPorId } from '../../layouts/catalogo'
import { geometriaNoFormato, mudarGeometria, mudarSlide } from '../operacoes'
import type { Estudio } from '../useEstudio'
import {
  andarComEncaixe,
  anguloAte,
  emMilesimos,
  type GuiaDoSlide,
  type Ponto,
  redimensionarPelaAlca,
} from './arrastar'
import { editarTextoNoSlide } from './editarTextoNoSlide'
import type { Transbordos } from './transbordos'

/** Uma mão que treme no clique não arrasta nada. */
const COMECA_A_ARRASTAR_PX = 3

/**
 * One drag from press to release. The starting values stay fixed and `fim` is replaced on each
 * move, so rounding and snapping never add up from one move to the next.
 */
interface Arrasto {
  modo: 'mover' | 'alca' | 'girar'
  /**
   * Empty unless the mode is 'alca'.
   */
  alca: string
  /**
   * Where the pointer went down, in window pixels, not in slide units.
   */
  de: Ponto
  /**
   * The deck as it was at the press; it serves the previews, not the final change.
   */
  deck: DeckDaApresentacao
  slideId: string
  /** A geometria de cada elemento arrastado, ao começar. */
  inicio: ReadonlyMap<string, GeometriaDoElemento>
  /**
   * What the dragged elements can snap to. Locked elements are in here even when they are part of
   * the selection.
   */
  outros: readonly GeometriaDoElemento[]
  /**
   * Turns true once the pointer passes the threshold and stays so, even if it comes back to the
   * start.
   */
  andou: boolean
  /** Onde cada um está agora. */
  fim: ReadonlyMap<string, GeometriaDoElemento>
}

/**
 * The letters are the edges that redimensionarPelaAlca moves, so 'nw' moves top and left. Each
 * place marks a point on the frame, and the handle is then centred on it.
 */
const ALCAS: readonly (readonly [alca: string, lugar: string, cursor: string])[] = [
  ['nw', 'left-0 top-0', 'cursor-nwse-resize'],
  ['n', 'left-1/2 top-0', 'cursor-ns-resize'],
  ['ne', 'left-full top-0', 'cursor-nesw-resize'],
  ['e', 'left-full top-1/2', 'cursor-ew-resize'],
  ['se', 'left-full top-full', 'cursor-nwse-resize'],
  ['s', 'left-1/2 top-full', 'cursor-ns-resize'],
  ['sw', 'left-0 top-full', 'cursor-nesw-resize'],
  ['w', 'left-0 top-1/2', 'cursor-ew-resize'],
]

/**
 * Thousandths over ten are percent: x 450 gives 45%. Placed this way, the frames follow the sheet
 * at any zoom.
 */
const lugarEmPorcento = ({ x, y, w, h, rot }: GeometriaDoElemento): CSSProperties => ({
  left: `${x / 10}%`,
  top: `${y / 10}%`,
  width: `${w / 10}%`,
  height: `${h / 10}%`,
  transform: `rotate(${rot}deg)`,
})

/**
 * Used for both the preview and the final change, so what is seen while dragging is what gets
 * applied. With `fim` still empty it returns the deck untouched.
 */
const comOArrasto = (deck: DeckDaApresentacao, { slideId, fim }: Arrasto): DeckDaApresentacao =>
  [...fim].reduce((novo, [id, geo]) => mudarGeometria(novo, slideId, id, geo), deck)

/** Com o elemento vêm os do grupo dele. */
function comOGrupo(livres: readonly ElementoLivre[], ids: readonly string[]): string[] {
  // The set may hold undefined, from chosen elements without a group. The test on `grupo` in the
  // next line keeps that from pulling in the other ungrouped elements.
  const grupos = new Set(livres.filter(({ id }) => ids.includes(id)).map(({ grupo }) => grupo))
  return livres.filter(({ id, grupo }) => ids.includes(id) || (grupo && grupos.has(grupo))).map(({ id }) => id)
}

interface Props {
  estudio: Estudio
  contexto: ContextoDoDeck
  transbordos: Transbordos | null
  /** Quantos pontos da tela para cada ponto do slide. */
  zoom: number
  soLe: boolean
  /** Apertou-se num elemento ou num espaço do layout. */
  aoApertar: () => void
  aoEscreverNoElemento: () => void
}

/** O slide de agora, como sai no papel, com as marcas de quem o edita. */
export function Folha({ estudio, contexto, transbordos, zoom, soLe, aoApertar, aoEscreverNoElemento }: Props) {
  const { deck, slide, lugar, selecionados, espaco, selecionar, ativarEspaco, mostrarArrasto } = estudio
  const { w, h } = formatosDoDeck[deck.formato]
  const tela = { largura: w * zoom, altura: h * zoom }
  const layout = layoutsPorId.get(slide.layout)
  const folha = useRef<HTMLDivElement>(null)
  const desenho = useRef<HTMLDivElement>(null)
  // A ref and not state, since pointer events must read the current drag at once, without waiting
  // for a render.
  const arrasto = useRef<Arrasto | null>(null)
  // The space that was active before the press. By the time the click arrives the press has
  // already activated the new one, so `escrever` could not tell a first click from a second.
  const espacoDeAntes = useRef<string | null>(null)
  const [guias, setGuias] = useState<readonly GuiaDoSlide[]>([])

  // Enquanto se escreve no slide ele fica como estava: redesenhado, levaria embora o texto e o cursor.
  const [aoEscrever, setAoEscrever] = useState<string | null>(null)
  const desenhado = useMemo(
    () => htmlDoSlide({ ...contexto, modo: soLe ? 'papel' : 'editor' }, slide, lugar + 1, deck.slides.length, layout),
    [contexto, soLe, slide, lugar, deck.slides.length, layout],
  )
  const html = aoEscrever ?? desenhado
  // The slide is laid out at its own size and only then scaled, so lines break in the same places
  // at every zoom. The origin at 0 0 keeps it in the sheet's corner.
  const estilo = useMemo(
    () => ({
      ...estiloEmObjeto(variaveisDoTema(contexto.tema)),
      width: w,
      height: h,
      transform: `scale(${zoom})`,
      transformOrigin: '0 0',
    }),
    [contexto.tema, w, h, zoom],
  )

  // O desenho entra na página como texto, sem saber o que está escolhido nem o que não coube.
  // biome-ignore lint/correctness/useExhaustiveDependencies: com outro html, os elementos são outros.
  useLayoutEffect(() => {
    // These classes are put straight on the drawn nodes, so a new html loses them and the effect
    // must run again. Each one is toggled both ways, which also clears the space that was active
    // before.
    for (const marcado of desenho.current?.querySelectorAll<HTMLElement>('[data-espaco]') ?? []) {
      const chave = marcado.dataset.espaco!
      marcado.classList.toggle('tk-ativo', chave === espaco)
      marcado.classList.toggle('tk-transborda', transbordos?.espacos.includes(chave) ?? false)
    }
  }, [html, espaco, transbordos])

  function comecarArrasto(evento: PointerEvent, modo: Arrasto['modo'], ids: readonly string[], alca = '') {
    // Taken from the studio and not from this render, which may be older than the last change.
    const agora = estudio.deckDeAgora()
    const livres = agora.slides.find(({ id }) => id === slide.id)?.livres ?? []
    // Locked elements drop out here, and with none left no drag begins. In a mixed selection the
    // others still move.
    const soltos = livres.filter(({ id, travado }) => ids.includes(id) && !travado)
    if (!soltos.length) return
    // With the pointer captured, moves and release keep reaching the sheet even outside its
    // borders.
    folha.current?.setPointerCapture(evento.pointerId)
    const geometria = (elemento: ElementoLivre) => geometriaNoFormato(elemento, agora.formato)
    arrasto.current = {
      modo,
      alca,
      de: { x: evento.clientX, y: evento.clientY },
      deck: agora,
      slideId: slide.id,
      inicio: new Map(soltos.map(elemento => [elemento.id, geometria(elemento)])),
      outros: livres.filter(elemento => !soltos.includes(elemento)).map(geometria),
      andou: false,
      fim: new Map(),
    }
  }

  function apertar(evento: PointerEvent) {
    const alvo = evento.target as HTMLElement
    // Inside text being written the press belongs to the browser, which places the cursor.
    if (soLe || evento.button !== 0 || alvo.isContentEditable) return
    estudio.terminarEdicao()
    aoApertar()
    // Must come before `ativarEspaco` below, or the old value would be lost.
    espacoDeAntes.current = espaco
    const apertado = alvo.closest<HTMLElement>('[data-livre]')?.dataset.livre
    const elemento = slide.livres.find(({ id }) => id === apertado)
    // A press on no loose element clears the selection and activates the layout space under it, or
    // none.
    if (!elemento) {
      selecionar([])
      ativarEspaco(alvo.closest<HTMLElement>('[data-espaco]')?.dataset.espaco ?? null)
      return
    }
    const ids = selecionados.map(({ id }) => id)
    const jaEsta = ids.includes(elemento.id)
    // Pressing one of several chosen elements keeps them all, so they can be dragged together;
    // pressing another one replaces the selection.
    let novos = jaEsta ? ids : [elemento.id]
    if (evento.shiftKey) novos = jaEsta ? ids.filter(id => id !== elemento.id) : [...ids, elemento.id]
    if (elemento.grupo) novos = comOGrupo(slide.livres, [...novos, elemento.id])
    selecionar(novos)
    ativarEspaco(null)
    // `novos` is passed on directly because `selecionados` still holds the selection of this
    // render.
    if (!elemento.travado) comecarArrasto(evento, 'mover', novos)
  }

  function arrastar(evento: PointerEvent) {
    const curso = arrasto.current
    if (!curso) return
    const { modo, inicio } = curso
    const naTela = { x: evento.clientX - curso.de.x, y: evento.clientY - curso.de.y }
    // A move of 2 by 2 pixels measures about 2.8 and is ignored; 3 pixels straight to one side
    // start the drag.
    if (!curso.andou && Math.hypot(naTela.x, naTela.y) < COMECA_A_ARRASTAR_PX) return
    curso.andou = true
    // On a sheet 500 pixels wide, 50 pixels are 100 thousandths, whatever the zoom.
    const andou = emMilesimos(naTela, tela)
    if (modo === 'mover') {
      const {
        dx,
        dy,
        guias: achadas,
      } = evento.altKey
        ? { dx: andou.x, dy: andou.y, guias: [] }
        : andarComEncaixe([...inicio.values()], curso.outros, andou, tela)
      setGuias(achadas)
      // Every element gets the same dx and dy over its own start, so the distances between them
      // hold.
      curso.fim = new Map(
        [...inicio].map(([id, geo]) => [id, { ...geo, x: Math.round(geo.x + dx), y: Math.round(geo.y + dy) }]),
      )
    } else {
      // Resizing and turning start from the handles, which pass a single id, so the map has
      // exactly one entry.
      const [[id, geo]] = [...inicio] as [[string, GeometriaDoElemento]]
      // Measured on each move, since the sheet may have scrolled since the press. The centre must
      // be in window pixels, like the pointer it is compared with.
      const canto = folha.current!.getBoundingClientRect()
      const centro = {
        x: canto.left + ((geo.x + geo.w / 2) / 1000) * tela.largura,
        y: canto.top + ((geo.y + geo.h / 2) / 1000) * tela.altura,
      }
      // Shift keeps the proportion on a corner handle and steps by 15 degrees when turning.
      const nova =
        modo === 'alca'
          ? redimensionarPelaAlca(geo, curso.alca, andou, evento.shiftKey)
          : { ...geo, rot: anguloAte(centro, { x: evento.clientX, y: evento.clientY }, evento.shiftKey) }
      curso.fim = new Map([[id, nova]])
    }
    mostrarArrasto(comOArrasto(curso.deck, curso))
  }

  function soltar() {
    const curso = arrasto.current
    // Cleared first, so later moves find no drag. A cancelled pointer passes here too and keeps
    // what was dragged so far.
    arrasto.current = null
    setGuias([])
    mostrarArrasto(null)
    // Sobre o deck de agora: uma foto pode ter chegado no meio do arrasto.
    if (curso?.andou) estudio.mudar(deck => comOArrasto(deck, curso))
  }

  /** O segundo clique num espaço de texto deixa escrever nele. */
  function escrever({ target }: MouseEvent) {
    const elemento = (target as HTMLElement).closest<HTMLElement>('[data-espaco]')
    const chave = elemento?.dataset.espaco
    // The first press finds another space, or null, in `espacoDeAntes`, so its click does nothing.
    // The second finds this one and goes on.
    if (soLe || !elemento || !chave || chave !== espacoDeAntes.current || elemento.isContentEditable) return
    const conteudo = slide.espacos[chave]
    if (layout?.espacos.find(este => este.chave === chave)?.tipo !== 'texto') return
    if (conteudo?.t === 'bloco') return
    // The editor puts the old markup back and calls aoTerminar before aoGravar, so the drawing is
    // released before the new text enters the deck.
    const terminar = editarTextoNoSlide(elemento, conteudo?.t === 'texto' ? conteudo.v : '', {
      aoTerminar() {
        estudio.esquecerTexto()
        setAoEscrever(null)
      },
      aoGravar: v =>
        estudio.mudar(atual => {
          // Reads the spaces of the current deck, not those of this render, so what changed in
          // other spaces during the writing is kept.
          const { espacos = {} } = atual.slides.find(({ id }) => id === slide.id) ?? {}
          return mudarSlide(atual, slide.id, { espacos: { ...espacos, [chave]: { t: 'texto', v: v.slice(0, 3000) } } })
        }),
    })
    estudio.comecarTexto(terminar)
    // Freezes the very string on display. React sees the same html and leaves the node being
    // written in alone.
    setAoEscrever(html)
  }

  // Undefined when none or several are chosen, so handles and the double click work with a single
  // element.
  const [sozinho] = selecionados.length === 1 ? selecionados : []
  return (
    // biome-ignore lint/a11y: o teclado do estúdio é ouvido na janela, e tudo o que se aperta aqui também está no painel.
    <div
      ref={folha}
      data-folha
      className="relative shrink-0 bg-white shadow-lg ring-1 ring-slate-300 [&_[data-livre]]:touch-none"
      style={{ width: tela.largura, height: tela.altura }}
      onPointerDown={apertar}
      onPointerMove={arrastar}
      onPointerUp={soltar}
      onPointerCancel={soltar}
      onClick={escrever}
      onDoubleClick={() => sozinho?.tipo === 'texto' && aoEscreverNoElemento()}
    >
      {/* Reduzido, o desenho ainda ocupa na página o tamanho inteiro dele. */}
      <div className="absolute inset-0 overflow-hidden">
        <div
          ref={desenho}
          className={`tk-deck ti-${contexto.tema.estiloTitulo}`}
          style={estilo}
          // biome-ignore lint/security/noDangerouslySetInnerHtml: todo texto que entra no slide já vem escapado.
          dangerouslySetInnerHTML={{ __html: html }}
        />
      </div>
      {selecionados.map(elemento => (
        <div
          key={elemento.id}
          data-escolhido={elemento.id}
          className={juntarClasses(
            'pointer-events-none absolute z-[600] ring-3 ring-marca-600 outline-1 outline-white',
            elemento.travado && 'outline-dashed',
          )}
          style={lugarEmPorcento(geometriaNoFormato(elemento, deck.formato))}
        >
          {elemento === sozinho && !elemento.travado && (
            <>
              {ALCAS.map(([alca, lugarDaAlca, cursor]) => (
                <i
                  key={alca}
                  data-alca={alca}
                  onPointerDown={evento => {
                    // Without this the press would reach `apertar`, which finds no loose element
                    // under a handle and would clear the selection.
                    evento.stopPropagation()
                    comecarArrasto(evento, 'alca', [elemento.id], alca)
                  }}
                  className={juntarClasses(
                    'pointer-events-auto absolute size-2.5 -translate-1/2 touch-none rounded-xs border-2 border-marca-600 bg-white after:absolute after:-inset-2',
                    lugarDaAlca,
                    cursor,
                  )}
                />
              ))}
              <i
                title="Arraste para girar (Shift: de 15 em 15 graus)"
                onPointerDown={evento => {
                  evento.stopPropagation()
                  comecarArrasto(evento, 'girar', [elemento.id])
                }}
                className="pointer-events-auto absolute -top-7 left-1/2 grid size-5 -translate-x-1/2 cursor-grab touch-none place-items-center rounded-full border-2 border-marca-600 bg-white text-marca-700 after:absolute after:-inset-1"
              >
                <RotateCw aria-hidden size={11} />
              </i>
            </>
          )}
        </div>
      ))}
      {guias.map(({ eixo, pos }) => (
        <i
          key={`${eixo}${pos}`}
          className={juntarClasses(
            'pointer-events-none absolute z-[601] border-fuchsia-600',
            eixo === 'x' ? 'inset-y-0 border-l' : 'inset-x-0 border-t',
          )}
          style={eixo === 'x' ? { left: `${pos / 10}%` } : { top: `${pos / 10}%` }}
        />
      ))}
    </div>
  )
}
