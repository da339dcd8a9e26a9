import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { respondeuQueNao, useNovaChamada } from './lerDeNovo'
import { useRepetirEnquantoVisivel } from './useRepetirEnquantoVisivel'

const UM_MINUTO = 60_000

interface Lido<T> {
  chave: string
  vez: number
  valor?: T
  erro?: Error
  ultimoValor?: T | undefined
}

interface Opcoes {
  /**
   * Pergunta outra vez a cada minuto, e quando a pessoa volta à página; entretanto fica à vista o que se respondeu. Só para o que
   * se pode perguntar muitas vezes: há funções que mudam alguma coisa ao responder.
   */
  seguir?: boolean
}

/** Lê de novo quando a chave muda; a nula não lê. `ultimoValor` é o da última leitura que deu certo, seja qual for a chave. */
export function useLeitura<T>(chave: string | null, ler: () => Promise<T>, { seguir = false }: Opcoes = {}) {
  const [lido, setLido] = useState<Lido<T>>()
  const [volta, perguntarOutraVez] = useState(0)
  const aCaminho = useRef(false)
  const vez = useNovaChamada(lido?.erro)
  const lerAgora = useEffectEvent(ler)
  // A que demora mais do que um minuto nunca chegaria ao fim.
  const repetir = () => aCaminho.current || perguntarOutraVez(n => n + 1)
  useRepetirEnquantoVisivel(seguir && chave !== null, repetir, UM_MINUTO)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a cada volta, pergunta-se o mesmo
  useEffect(() => {
    if (chave === null) return
    let vale = true
    aCaminho.current = true
    const guardar = (novo: (antes: Lido<T> | undefined) => Lido<T>) => {
      if (!vale) return
      aCaminho.current = false
      setLido(novo)
    }
    const respondida = (antes: Lido<T> | undefined) =>
      seguir && antes?.chave === chave && antes.vez === vez && !antes.erro ? antes : null
    lerAgora().then(
      valor =>
        guardar(antes => {
          const deAntes = respondida(antes)
          // O que se fez com ela não se refaz a cada minuto.
          const igual = deAntes && JSON.stringify(deAntes.valor) === JSON.stringify(valor)
          return igual ? deAntes : { chave, vez, valor, ultimoValor: valor }
        }),
      erro =>
        guardar(
          antes =>
            (!respondeuQueNao(erro) && respondida(antes)) || { chave, vez, erro, ultimoValor: antes?.ultimoValor },
        ),
    )
    return () => {
      vale = false
    }
  }, [chave, vez, volta])
  return {
    atual: lido?.chave === chave && lido.vez === vez ? lido : undefined,
    anterior: lido,
    ultimoValor: lido?.ultimoValor,
  }
}
