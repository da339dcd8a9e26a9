/*
 * Splits the calculation of a month by person, so that each part can be computed apart, and puts
 * the results back together. Each person's records travel with them, with Maps turned into lists
 * of entries. A part then rebuilds its own context and yields its results one by one without the
 * ficha, which is put back at the end from the original context.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { RegistrosDoPonto } from '@/ponto/frequencia/registrosDoPonto'
import { type LinhaDoMes, linhaDoMes, type MesCalculado, separar } from './calcularMes'
import { type ContextoDaFolha, montadorDoContexto } from './contexto'

/** O que a conta de algumas pessoas lê. São só dados: passam para outra linha de trabalho. */
export interface ParteDoMes extends Pick<ContextoDaFolha, 'pedido' | 'registros' | 'baseLegal'> {
  ponto: { [Lista in keyof RegistrosDoPonto]: [id: string, registros: readonly unknown[]][] }
}

/** Uma linha sem a ficha, que quem pediu a conta já tem. */
export type ContaDaParte = { id: string } & (LinhaDoMes extends infer Linha
  ? Linha extends { pessoa: infer Pessoa }
    ? Omit<Linha, 'pessoa'> & { pessoa: Omit<Pessoa, 'func'> }
    : never
  : never)

interface DeUmaPessoa {
  id?: string
  funcionarioId?: string
  linha?: { funcionarioId?: string }
}

const donoDe = ({ funcionarioId, linha }: DeUmaPessoa) => funcionarioId ?? linha?.funcionarioId

/** O mês dividido por pessoas. O que é de uma só vai na parte dela; o resto, em todas. */
export function repartirMes(contexto: ContextoDaFolha, quantas: number): ParteDoMes[] {
  const { pedido, registros, ponto, baseLegal, funcionarios } = contexto
  // People are dealt out in turn: with five people and two parts, positions 0, 2 and 4 go to part
  // 0, and 1 and 3 to part 1.
  const parteDe = new Map(funcionarios.map(({ id }, i) => [id, i % quantas]))
  function repartir<T>(lista: readonly T[], dono: (item: T) => string | undefined): T[][] {
    const partes: T[][] = Array.from({ length: quantas }, () => [])
    for (const item of lista) {
      // A record without an owner is copied to all parts. One whose owner is not among the
      // funcionarios gets index -1, where there is no part, and is dropped.
      const id = dono(item)
      if (id === undefined) for (const parte of partes) parte.push(item)
      else partes[parteDe.get(id) ?? -1]?.push(item)
    }
    return partes
  }
  const listas = Object.entries(registros).map(([nome, lista]) => {
    // In the list of funcionarios the owner is the record's own id; in the others that id is not
    // the person's, so donoDe is used.
    const dono = nome === 'funcionarios' ? ({ id }: DeUmaPessoa) => id : donoDe
    // Null marks what is not a list, which each part receives whole.
    return [nome, Array.isArray(lista) ? repartir(lista, dono) : null] as const
  })
  const doPonto = Object.entries(ponto).map(
    ([nome, porPessoa]) => [nome, repartir([...porPessoa], ([id]) => id)] as const,
  )
  // The divided lists must be spread after the originals, or each part would carry everybody's
  // records.
  return Array.from({ length: quantas }, (_, i) => ({
    pedido,
    baseLegal,
    registros: {
      ...registros,
      ...Object.fromEntries(listas.flatMap(([nome, partes]) => (partes ? [[nome, partes[i]]] : []))),
    },
    ponto: Object.fromEntries(doPonto.map(([nome, partes]) => [nome, partes[i]])) as ParteDoMes['ponto'],
  }))
}

export function* contasDaParte({ pedido, registros, ponto, baseLegal }: ParteDoMes): Generator<ContaDaParte> {
  const mapas = Object.entries(ponto).map(([nome, dePessoas]) => [nome, new Map(dePessoas)])
  const contexto = montadorDoContexto()(
    { ...pedido, soAlgumasPessoas: true },
    registros,
    Object.fromEntries(mapas) as RegistrosDoPonto,
    baseLegal,
  )
  for (const func of contexto.funcionarios) {
    const linha = linhaDoMes(contexto, func)
    // A person without a line yields nothing, and juntarContas turns that absence back into null.
    if (!linha) continue
    const { func: _, ...pessoa } = linha.pessoa
    yield { id: func.id, lista: linha.lista, pessoa } as ContaDaParte
  }
}

/** As contas de todas as partes, na ordem em que o mês as teria feito. */
export function juntarContas({ funcionarios }: ContextoDaFolha, contas: readonly ContaDaParte[]): MesCalculado {
  // Results may arrive in any order: they are found by id, and funcionarios sets the final order.
  const contaDe = new Map(contas.map(conta => [conta.id, conta]))
  const comAFicha = (func: Funcionario) => {
    const conta = contaDe.get(func.id)
    return conta ? ({ lista: conta.lista, pessoa: { ...conta.pessoa, func } } as LinhaDoMes) : null
  }
  return separar(funcionarios.map(comAFicha))
}
