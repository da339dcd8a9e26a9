import type { Consulta } from '@nuvem/cliente/referencias'
import { useEffect, useEffectEvent, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { mensagemDeErro } from '@/sessao/erros/frases'

export interface ListaAoVivo<T> {
  /** Nulos até a primeira resposta; uma falha não tira os que já vieram. */
  dados: T[] | null
  erro: string | null
  tentarDeNovo: () => void
}

export function useListaAoVivo<T extends { id: string }>(
  montar: () => Consulta,
  oQueSeLia: string,
  chave = '',
): ListaAoVivo<T> {
  const [lista, setLista] = useState<Omit<ListaAoVivo<T>, 'tentarDeNovo'>>({ dados: null, erro: null })
  const [tentativa, setTentativa] = useState(0)
  const consulta = useEffectEvent(montar)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a chave e a tentativa só servem para perguntar de novo
  useEffect(
    () =>
      escutar(consulta(), {
        next: ({ docs }) => setLista({ dados: docs.map(doc => ({ ...doc.data<T>(), id: doc.id })), erro: null }),
        error: erro => setLista(({ dados }) => ({ dados, erro: mensagemDeErro(erro, oQueSeLia) })),
      }),
    [oQueSeLia, chave, tentativa],
  )
  return { ...lista, tentarDeNovo: () => setTentativa(tentativa + 1) }
}
