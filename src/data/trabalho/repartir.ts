interface DeUmaPessoa {
  id?: string
  funcionarioId?: string
  linha?: { funcionarioId?: string }
}

const donoDe = ({ funcionarioId, linha }: DeUmaPessoa) => funcionarioId ?? linha?.funcionarioId

/** As pessoas de uma conta, em partes do mesmo tamanho. */
export function partesDasPessoas(pessoas: readonly { id: string }[], quantas: number) {
  const parteDe = new Map(pessoas.map(({ id }, i) => [id, i % quantas]))

  /** O que é de uma pessoa vai na parte dela; o que não é de ninguém, em todas. */
  function repartir<T>(lista: readonly T[], dono: (item: T) => string | undefined): T[][] {
    const partes: T[][] = Array.from({ length: quantas }, () => [])
    for (const item of lista) {
      const id = dono(item)
      if (id === undefined) for (const parte of partes) parte.push(item)
      else partes[parteDe.get(id) ?? -1]?.push(item)
    }
    return partes
  }

  /** Cada lista repartida, pelo nome; o que não for lista passa inteiro. */
  function repartirRegistros<R extends object>(registros: R): R[] {
    const listas = Object.entries(registros).flatMap(([nome, lista]) => {
      const dono = nome === 'funcionarios' ? ({ id }: DeUmaPessoa) => id : donoDe
      return Array.isArray(lista) ? [[nome, repartir(lista, dono)] as const] : []
    })
    return Array.from({ length: quantas }, (_, i) => ({
      ...registros,
      ...Object.fromEntries(listas.map(([nome, partes]) => [nome, partes[i]])),
    }))
  }

  return { repartir, repartirRegistros }
}
