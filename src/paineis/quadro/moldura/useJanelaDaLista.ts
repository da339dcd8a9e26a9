import { useContext, useState } from 'react'
import { usePainel } from '../chao/usePainel'
import { type JanelaDePaginas, paginar } from '../grade/paginar'
import { AlturaDoBloco, LinhasDoBloco } from './contextos'

/** Mais do que isto, nem a maior televisão mostra de uma vez. */
const MAIOR_PAGINA = 24

export interface JanelaDaLista extends JanelaDePaginas {
  limite: number
  total: number
  /** As que ficaram atrás do "ver todas". */
  escondidas: number
  expandido: boolean
  alternar: () => void
  paginado: boolean
  irPara: (pagina: number) => void
  encolher: () => void
  recomecar: () => void
}

const nada = () => {}

/** Que linhas da lista aparecem agora: as primeiras, num cartão que cresce; uma página, num de altura fixa. */
export function useJanelaDaLista(total: number): JanelaDaLista {
  const { linhasNoBloco } = usePainel()
  const linhas = useContext(LinhasDoBloco)
  const altura = useContext(AlturaDoBloco)
  const [expandido, setExpandido] = useState(false)
  const [pagina, irPara] = useState(0)
  const [cortado, setCortado] = useState({ chave: '', corte: 0 })

  if (linhas === null) {
    const primeiras = Math.min(total, linhasNoBloco)
    const limite = expandido ? total : primeiras
    return {
      ...paginar(total, Math.max(1, limite), 0, 0),
      paginas: 1,
      inicio: 0,
      fim: limite,
      limite,
      total,
      escondidas: total - primeiras,
      expandido,
      alternar: () => setExpandido(!expandido),
      paginado: false,
      irPara: nada,
      encolher: nada,
      recomecar: nada,
    }
  }

  // Na televisão o que cabe é medido; na tela o cartão cresceria com as linhas, e quem manda é a altura escolhida.
  const alvo = Math.min(Math.max(1, total), altura === null ? Math.max(1, linhas) : MAIOR_PAGINA)
  const chave = `${altura ?? linhas}/${total}`
  const corte = cortado.chave === chave ? cortado.corte : 0
  const janela = paginar(total, alvo, corte, pagina)
  return {
    ...janela,
    limite: janela.fim - janela.inicio,
    total,
    escondidas: 0,
    expandido: false,
    alternar: nada,
    paginado: true,
    irPara,
    encolher() {
      if (alvo - corte <= 1) return
      setCortado({ chave, corte: corte + 1 })
      // Fica na página que se vê: noutra, quase vazia, nada transbordaria, e a conta pararia a meio.
      irPara(janela.pagina)
    },
    recomecar: () => setCortado({ chave, corte: 0 }),
  }
}
