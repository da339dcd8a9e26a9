/*
 * Gathers the operations behind the studio's buttons and keys: inserting, copying, moving and
 * deleting loose elements, and adding, reordering and removing slides. Most of them compute a new
 * deck with a pure-style helper, give it to mudar, and then move the selection or the current
 * slide to match. The limits on elements and slides are enforced by the helpers, and a refusal is
 * noticed here from what they return and told in a toast. Where the result must be inspected
 * before it is recorded, the work starts from deckDeAgora, which is up to date even before a
 * redraw.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { novoSlide } from '../apresentacao/deck'
import { MAX_ELEMENTOS_DO_SLIDE, MAX_SLIDES } from '../apresentacao/normalizarDeck'
import type {
  DeckDaApresentacao,
  ElementoLivre,
  FormaDoElemento,
  GeometriaDoElemento,
  LayoutDeSlide,
  TextoLivre,
} from '../apresentacao/tipos'
import { moverItem } from '../modelos/textos/moverItem'
import { novaForma } from './formas'
import { editarMolduraNoSlide, inserirDecoracao } from './moldura/molduraDoDeck'
import {
  acrescentarElementos,
  alturaDaFrente,
  andarComElementos,
  apagarElementos,
  apagarSlide,
  colados,
  duplicarElementos,
  duplicarSlide,
  inserirSlide,
  levarSlide,
  mudarSlide,
  novoIdDeElemento,
  novoIdDeSlide,
} from './operacoes'
import { seEscreveEm } from './useAtalhos'
import type { Estudio } from './useEstudio'

const SLIDE_CHEIO = `Um slide leva até ${MAX_ELEMENTOS_DO_SLIDE} elementos soltos.`
const DECK_CHEIO = `A apresentação leva até ${MAX_SLIDES} slides.`

interface ComoSeVe {
  /** O fundo do slide é da cor principal. */
  daMarca: boolean
  /**
   * Makes new text and icons take the 'claro' colour instead of their usual 'tema' or 'prim'.
   */
  escuro: boolean
  /**
   * Used when the frame is opened for editing on a slide whose background is the main colour.
   */
  primProfundo: string
}

/** O que os botões e as teclas fazem no slide de agora. */
export function useAcoesDoEstudio(estudio: Estudio, { daMarca, escuro, primProfundo }: ComoSeVe) {
  const notificar = useToast()
  // The studio's own clipboard. It lives in this hook and not in the slide, so a copy can be
  // pasted after moving to another slide.
  const [copiados, setCopiados] = useState<readonly ElementoLivre[]>([])
  const { slide, lugar, selecionados, mudar, selecionar, irPara } = estudio
  const ids = selecionados.map(({ id }) => id)

  // Returns whether the elements went in, so a caller can tell a full slide from a success.
  function porElementos(novos: readonly ElementoLivre[]): boolean {
    const antes = estudio.deckDeAgora()
    const depois = acrescentarElementos(antes, slide.id, novos)
    // The same object back means nothing was added, which is read as a full slide. A helper that
    // returned a fresh but equal deck would break this test.
    if (depois === antes) {
      notificar(SLIDE_CHEIO, 'error')
      return false
    }
    mudar(() => depois)
    // Uma foto demora a subir: escolhida, trocaria o painel em que já se escreve outra coisa.
    if (seEscreveEm(document.activeElement)) return true
    selecionar(novos.map(({ id }) => id))
    // Selecting loose elements and having a layout space active exclude each other here, so the
    // space is let go.
    estudio.ativarEspaco(null)
    return true
  }

  // Here the refusal signal is an empty list of new ids, not an unchanged deck.
  function guardarCopia({ deck, ids: novos }: { deck: DeckDaApresentacao; ids: string[] }) {
    if (!novos.length) return notificar(SLIDE_CHEIO, 'error')
    mudar(() => deck)
    selecionar(novos)
  }

  // Fields common to new elements: unrotated, opaque, unlocked, ungrouped and at the front height
  // of the slide. The boxes used below place text (300 + 400/2, 440 + 120/2) and icon (450 +
  // 100/2, 410 + 180/2) both centred on 500, 500; the image is centred on 740, 500, towards the
  // right.
  const novo = (geo: Omit<GeometriaDoElemento, 'rot'>) => ({
    id: novoIdDeElemento(),
    geo: { ...geo, rot: 0 },
    z: alturaDaFrente(slide),
    opacidade: 100,
    travado: false,
    grupo: null,
  })

  /** O slide novo passa a ser o de agora. */
  function abrirSlideNovo(deck: DeckDaApresentacao, slideId: string) {
    if (deck === estudio.deckDeAgora()) return notificar(DECK_CHEIO, 'error')
    // Must come before irPara, which looks the id up in the deck that mudar has just replaced. The
    // other way round the slide would not be found and its remembered position would fall to 0.
    mudar(() => deck)
    irPara(slideId)
  }

  return {
    copiados,
    porForma: (forma: FormaDoElemento) =>
      porElementos([novaForma(forma, estudio.deck.formato, alturaDaFrente(slide), daMarca)]),
    porTexto(): boolean {
      const texto: TextoLivre = {
        ...novo({ x: 300, y: 440, w: 400, h: 120 }),
        tipo: 'texto',
        v: 'Texto',
        tamanho: 40,
        cor: escuro ? 'claro' : 'tema',
        peso: 600,
        fonte: 'corpo',
        alinhar: 'esquerda',
        italico: false,
      }
      return porElementos([texto])
    },
    porIcone: (icone: string) =>
      porElementos([
        {
          ...novo({ x: 450, y: 410, w: 100, h: 180 }),
          tipo: 'icone',
          icone,
          cor: escuro ? 'claro' : 'prim',
          traco: 2,
        },
      ]),
    porImagem: (id: string) =>
      porElementos([
        {
          ...novo({ x: 550, y: 250, w: 380, h: 500 }),
          tipo: 'imagem',
          img: { t: 'imagem', id, ajuste: 'cobrir' },
          raio: 0,
        },
      ]),
    porDecoracao: (decoracaoId: string) => guardarCopia(inserirDecoracao(estudio.deckDeAgora(), slide.id, decoracaoId)),
    editarMoldura() {
      const antes = estudio.deckDeAgora()
      const depois = editarMolduraNoSlide(antes, slide.id, daMarca ? primProfundo : undefined)
      if (depois === antes) notificar(SLIDE_CHEIO, 'error')
      else mudar(() => depois)
    },

    // Cloned deeply, so the copy shares no nested object, such as geo, with the elements in the
    // deck.
    copiar: () => setCopiados(selecionados.map(elemento => structuredClone(elemento))),
    colar: () => porElementos(colados(copiados)),
    duplicar() {
      const agora = estudio.deckDeAgora()
      // With elements selected the shortcut duplicates them; with none it duplicates the whole
      // slide.
      if (ids.length) return guardarCopia(duplicarElementos(agora, slide.id, ids))
      const { deck, id } = duplicarSlide(agora, slide.id)
      abrirSlideNovo(deck, id)
    },
    /** Os travados ficam: é para isso que se travam. */
    apagar() {
      const soltos = selecionados.filter(({ travado }) => !travado).map(({ id }) => id)
      mudar(deck => apagarElementos(deck, slide.id, soltos))
      selecionar([])
    },
    // The label lists the moved ids, so repeated arrow presses on one selection share it and a
    // different selection starts another.
    andar: (dx: number, dy: number) =>
      mudar(deck => andarComElementos(deck, slide.id, ids, dx, dy), `setas-${ids.join()}`),

    passar(quantos: 1 | -1) {
      // Before the first or past the last slide the index yields undefined, and nothing happens.
      const destino = estudio.deck.slides[lugar + quantos]
      if (destino) irPara(destino.id)
    },
    moverSlide: (quantos: 1 | -1) =>
      mudar(deck => {
        const de = deck.slides.findIndex(({ id }) => id === slide.id)
        const slides = moverItem(deck.slides, de, de + quantos)
        // When moverItem hands back the same array, the same deck is returned and mudar records no
        // step.
        return slides === deck.slides ? deck : { ...deck, slides: [...slides] }
      }),
    levarSlide: (slideId: string, alvoId: string, depois: boolean) =>
      mudar(deck => levarSlide(deck, slideId, alvoId, depois)),
    inserirDoLayout(layout: LayoutDeSlide, variante: string) {
      const id = novoIdDeSlide()
      const criado = novoSlide(id, layout.id, variante)
      if (criado) abrirSlideNovo(inserirSlide(estudio.deckDeAgora(), criado, slide.id), id)
    },
    trocarLayout: (layout: LayoutDeSlide, variante: string) =>
      mudar(deck => mudarSlide(deck, slide.id, { layout: layout.id, variante })),
    duplicarSlide() {
      const { deck, id } = duplicarSlide(estudio.deckDeAgora(), slide.id)
      abrirSlideNovo(deck, id)
    },
    async apagarSlide() {
      const { slides } = estudio.deckDeAgora()
      if (slides.length < 2) return notificar('A apresentação precisa de pelo menos um slide.', 'error')
      const apaga = await pedirConfirmacao({
        titulo: 'Apagar este slide?',
        tom: 'perigo',
        mensagem: 'Se mudar de ideia, Ctrl+Z desfaz.',
        detalhes: [{ rotulo: 'Slide', valor: `${lugar + 1} de ${slides.length}` }],
        confirmar: 'Apagar o slide',
        cancelar: 'Manter',
      })
      if (!apaga) return
      // Chosen before the deletion: the next slide, or the previous one at the end. Of 3 slides,
      // deleting the last (lugar 2) finds slides[3] undefined and takes slides[1]. The check for
      // at least two slides guarantees one exists.
      const vizinho = slides[lugar + 1] ?? slides[lugar - 1]!
      mudar(deck => apagarSlide(deck, slide.id))
      irPara(vizinho.id)
    },
  }
}

export type AcoesDoEstudio = ReturnType<typeof useAcoesDoEstudio>
