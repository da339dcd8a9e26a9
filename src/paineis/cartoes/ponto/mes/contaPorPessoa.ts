import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'

type Registros = readonly unknown[] | undefined
type PorPessoa = ReadonlyMap<string, readonly unknown[]>

export interface ContaPorPessoa<P extends { id: string }, R> {
  pessoas: readonly P[]
  /** Os registros de cada uma: quem tem os mesmos fica com a conta que já tinha. */
  registros: readonly PorPessoa[]
  /** O que vale para todas: mudando algum, contam-se todas outra vez. */
  deTodas: readonly unknown[]
  contar: (pessoa: P) => R
}

const iguais = (a: Registros, b: Registros): boolean =>
  a === b || (!!a && a.length === b?.length && a.every((item, i) => item === b[i]))

/**
 * Entre milhares de pessoas, procurar cada uma pesa mais que a conta de quem bateu o ponto. As duas listas vêm quase sempre
 * na mesma ordem: lidas lado a lado, só se procura quem não bate.
 */
export function quemMudou(antes: PorPessoa, agora: PorPessoa): string[] {
  const mudaram: string[] = []
  const aoLado = antes.values()
  let entrouAlguem = false
  for (const [id, dela] of agora) {
    if (dela === aoLado.next().value) continue
    const anterior = antes.get(id)
    entrouAlguem ||= !anterior
    if (!iguais(anterior, dela)) mudaram.push(id)
  }
  if (entrouAlguem || antes.size !== agora.size) for (const id of antes.keys()) if (!agora.has(id)) mudaram.push(id)
  return mudaram
}

/** Faz uma conta para cada pessoa, em fatias, e depois só para quem mudou. */
export function contadorPorPessoa<P extends { id: string }, R>() {
  let antes: Omit<ContaPorPessoa<P, R>, 'contar'> = { pessoas: [], registros: [], deTodas: [] }
  let contas: R[] = []
  let posicoes = new Map<string, number>()
  /** As posições de quem mudou, também as de uma conta que parou a meio. */
  let porContar = new Set<number>()

  function trocarPessoas(pessoas: readonly P[]) {
    const deAntes = pessoas.map(pessoa => {
      const posicao = posicoes.get(pessoa.id) ?? -1
      return antes.pessoas[posicao] === pessoa && !porContar.has(posicao) ? posicao : -1
    })
    contas = deAntes.map(posicao => contas[posicao]!)
    porContar = new Set(deAntes.flatMap((posicao, i) => (posicao < 0 ? i : [])))
    posicoes = new Map(pessoas.map(({ id }, i) => [id, i]))
  }

  return async ({ contar, ...agora }: ContaPorPessoa<P, R>, acompanhamento?: Acompanhamento): Promise<R[]> => {
    const { pessoas, registros, deTodas } = agora
    if (antes.pessoas !== pessoas) trocarPessoas(pessoas)
    if (!iguais(antes.deTodas, deTodas)) porContar = new Set(pessoas.keys())
    for (const [i, lista] of registros.entries()) {
      const anterior = antes.registros[i]
      if (!anterior || anterior === lista) continue
      for (const id of quemMudou(anterior, lista)) {
        const posicao = posicoes.get(id)
        if (posicao !== undefined) porContar.add(posicao)
      }
    }
    antes = agora
    await emFatias(
      [...porContar],
      posicao => {
        contas[posicao] = contar(pessoas[posicao]!)
        porContar.delete(posicao)
      },
      acompanhamento,
    )
    return [...contas]
  }
}
