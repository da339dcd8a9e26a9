import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { useHistoricoDeEdicao } from '@/documentos/editor/historicoDeEdicao'
import { novoSlide } from '../apresentacao/deck'
import type { DeckDaApresentacao } from '../apresentacao/tipos'

export type MudarDeck = (mudanca: (deck: DeckDaApresentacao) => DeckDaApresentacao, grupo?: string) => void

interface OndeEsta {
  slideId: string
  /** Para onde ir quando o slide some: ao que ficou no lugar dele. */
  lugar: number
}

const comAlgumSlide = (deck: DeckDaApresentacao): DeckDaApresentacao =>
  deck.slides.length ? deck : { ...deck, slides: [novoSlide('capa', 'capa', '')!] }

/** O deck aberto, com desfazer e refazer, e o que se está vendo e escolhendo dele. */
export function useEstudio(inicial: DeckDaApresentacao) {
  const [aberto] = useState(() => comAlgumSlide(inicial))
  const historico = useHistoricoDeEdicao(aberto)
  const [salvo, setSalvo] = useState(aberto)
  const [emArrasto, setEmArrasto] = useState<DeckDaApresentacao | null>(null)
  const [onde, setOnde] = useState<OndeEsta>({ slideId: aberto.slides[0]!.id, lugar: 0 })
  const [selecao, setSelecao] = useState<readonly string[]>([])
  const [espaco, setEspaco] = useState<string | null>(null)

  const guardado = historico.estado!
  const deck = emArrasto ?? guardado
  const achado = deck.slides.findIndex(({ id }) => id === onde.slideId)
  const lugar = achado < 0 ? Math.min(onde.lugar, deck.slides.length - 1) : achado
  const slide = deck.slides[lugar]!
  const selecionados = slide.livres.filter(({ id }) => selecao.includes(id))

  // Dois gestos podem chegar antes de a tela se redesenhar: o segundo parte do que o primeiro deixou.
  const atual = useRef({ deck: guardado, gravar: historico.mudar })
  useLayoutEffect(() => {
    atual.current = { deck: guardado, gravar: historico.mudar }
  })
  const terminarTexto = useRef<(() => void) | null>(null)

  const terminarEdicao = useCallback(() => {
    const terminar = terminarTexto.current
    terminarTexto.current = null
    terminar?.()
  }, [])

  // Não termina o texto que se escreve no slide: uma foto que acabou de subir não interrompe ninguém.
  const mudar: MudarDeck = useCallback((mudanca, grupo) => {
    const novo = mudanca(atual.current.deck)
    if (novo === atual.current.deck) return
    atual.current.deck = novo
    atual.current.gravar(() => novo, grupo)
  }, [])

  const irPara = useCallback(
    (slideId: string) => {
      terminarEdicao()
      const para = atual.current.deck.slides.findIndex(({ id }) => id === slideId)
      setOnde({ slideId, lugar: Math.max(0, para) })
      setSelecao([])
      setEspaco(null)
    },
    [terminarEdicao],
  )

  return {
    deck,
    slide,
    lugar,
    selecionados,
    /** A chave do espaço do layout em que se apertou. */
    espaco,
    salvo,
    porSalvar: guardado !== salvo,
    podeDesfazer: historico.podeDesfazer,
    podeRefazer: historico.podeRefazer,
    arrastando: emArrasto !== null,
    mudar,
    irPara,
    selecionar: setSelecao,
    ativarEspaco: setEspaco,
    /** O deck como está agora, também antes de a tela se redesenhar. */
    deckDeAgora: () => atual.current.deck,
    terminarEdicao,
    /** O texto que se escreve no próprio slide: salvar, desfazer ou passar de slide o gravam antes. */
    comecarTexto(terminar: () => void) {
      terminarTexto.current = terminar
    },
    esquecerTexto() {
      terminarTexto.current = null
    },
    desfazer() {
      terminarEdicao()
      historico.desfazer()
    },
    refazer: historico.refazer,
    /** Mostra sem gravar; nulo volta ao que está gravado. */
    mostrarArrasto: setEmArrasto,
    marcarSalvo: setSalvo,
  }
}

export type Estudio = ReturnType<typeof useEstudio>
