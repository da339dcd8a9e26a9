import { useRef, useState } from 'react'
import { textoCanonico } from '@/data/texto/textoCanonico'

const MAXIMO_DE_PASSOS = 100

interface Estado<T> {
  atual: T
  passado: readonly T[]
  futuro: readonly T[]
  /** A da última mudança: as seguidas com a mesma contam como um passo só. */
  chave?: string
}

export interface OpcoesDaMudanca<T> {
  /** Falso no meio de um gesto, que muda o tempo todo. */
  comPasso?: boolean
  /** A que se volta ao desfazer, no fim de um gesto; sem isto, o que estava antes desta mudança. */
  de?: T
  chave?: string
}

const iguais = (a: unknown, b: unknown) => textoCanonico(a) === textoCanonico(b)

/** O que se edita, com os passos para desfazer e refazer. */
export function useHistorico<T>(inicial: T) {
  const [estado, setEstado] = useState<Estado<T>>({ atual: inicial, passado: [], futuro: [] })
  // Duas teclas podem chegar antes de a tela se redesenhar, e a segunda parte do que a primeira fez.
  const ultimo = useRef(estado)
  function trocar(novo: Estado<T>) {
    ultimo.current = novo
    setEstado(novo)
  }

  function registrar(novo: T, { comPasso = true, de, chave }: OpcoesDaMudanca<T> = {}) {
    const antes = ultimo.current
    const partida = de ?? antes.atual
    if (!comPasso || iguais(partida, novo)) {
      if (!iguais(antes.atual, novo)) trocar({ ...antes, atual: novo })
      return
    }
    const mesmoPasso = chave !== undefined && chave === antes.chave
    trocar({
      atual: novo,
      passado: mesmoPasso ? antes.passado : [...antes.passado, partida].slice(-MAXIMO_DE_PASSOS),
      futuro: [],
      chave,
    })
  }

  function desfazer() {
    const { atual, passado, futuro } = ultimo.current
    if (passado.length) trocar({ atual: passado.at(-1)!, passado: passado.slice(0, -1), futuro: [atual, ...futuro] })
  }

  function refazer() {
    const { atual, passado, futuro } = ultimo.current
    if (futuro.length) trocar({ atual: futuro[0]!, passado: [...passado, atual], futuro: futuro.slice(1) })
  }

  return {
    atual: estado.atual,
    /** O de agora, também antes de a tela se redesenhar. */
    ler: () => ultimo.current.atual,
    registrar,
    reiniciar: (novo: T) => trocar({ atual: novo, passado: [], futuro: [] }),
    desfazer,
    refazer,
    podeDesfazer: estado.passado.length > 0,
    podeRefazer: estado.futuro.length > 0,
  }
}
