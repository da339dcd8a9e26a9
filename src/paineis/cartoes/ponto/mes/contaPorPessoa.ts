import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'

type PorPessoa = ReadonlyMap<string, readonly unknown[]>

export interface ContaPorPessoa<P extends { id: string }, R> {
  pessoas: readonly P[]
  /** Os registros de cada uma: quem tem os mesmos fica com a conta que já tinha. */
  registros: readonly PorPessoa[]
  /** O que vale para todas: mudando algum, contam-se todas outra vez. */
  deTodas: readonly unknown[]
  contar: (pessoa: P) => R
}

const iguais = (a: readonly unknown[] = [], b: readonly unknown[] = []): boolean =>
  a === b || (a.length === b.length && a.every((item, i) => item === b[i]))

/**
 * Faz uma conta para cada pessoa, em fatias, e depois só para quem mudou. Com milhares delas, até olhar o que cada uma
 * tem pesa mais que a conta de quem bateu o ponto: só se olham as listas que chegaram diferentes.
 */
export function contadorPorPessoa<P extends { id: string }, R>() {
  let antes: Omit<ContaPorPessoa<P, R>, 'contar'> = { pessoas: [], registros: [], deTodas: [] }
  let fichas = new Map<string, P>()
  const contas = new Map<string, R>()
  /** Quem mudou numa conta que parou a meio. */
  const porContar = new Set<string>()

  return async ({ contar, ...agora }: ContaPorPessoa<P, R>, acompanhamento?: Acompanhamento): Promise<R[]> => {
    if (!iguais(antes.deTodas, agora.deTodas)) contas.clear()
    if (antes.pessoas !== agora.pessoas) {
      for (const pessoa of agora.pessoas) if (fichas.get(pessoa.id) !== pessoa) porContar.add(pessoa.id)
      fichas = new Map(agora.pessoas.map(pessoa => [pessoa.id, pessoa]))
    }
    for (const [i, lista] of agora.registros.entries()) {
      const anterior = antes.registros[i]
      if (anterior === lista) continue
      for (const { id } of agora.pessoas) if (!iguais(anterior?.get(id), lista.get(id))) porContar.add(id)
    }
    antes = agora
    const mudaram = agora.pessoas.filter(({ id }) => porContar.has(id) || !contas.has(id))
    await emFatias(
      mudaram,
      pessoa => {
        contas.set(pessoa.id, contar(pessoa))
        porContar.delete(pessoa.id)
      },
      acompanhamento,
    )
    return agora.pessoas.map(({ id }) => contas.get(id)!)
  }
}
