/*
 * Splits a month's payroll by person, calculates each part on its own and puts the results back
 * together. `repartirMes` turns the context into plain data, `contasDaParte` rebuilds a smaller
 * context from it and yields one account per person, and `juntarContas` restores the employee
 * records and the original order.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { partesDasPessoas } from '@/data/trabalho/repartir'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { BatidasGuardadas } from '@/ponto/frequencia/servidor/batidasPorAbrir'
import { type LinhaDoMes, linhaDoMes, type MesCalculado, separar } from '../calcularMes'
import { type ContextoDaFolha, montadorDoContexto } from '../contexto'

/** O que a conta de algumas pessoas lê. São só dados: passam para outra linha de trabalho. */
export interface ParteDoMes extends Pick<ContextoDaFolha, 'pedido' | 'registros' | 'baseLegal' | 'apuradoAte'> {
  /**
   * Each map travels as a list of entries, and `contasDaParte` makes it a map again.
   */
  ponto: { [Lista in keyof RegistrosDoPonto]: (readonly [id: string, registros: readonly unknown[]])[] }
  /** Das batidas que vão por abrir. */
  periodo: Periodo | undefined
}

/** Uma linha sem a ficha, que quem pediu a conta já tem. */
export type ContaDaParte = { id: string } & (LinhaDoMes extends infer Linha
  ? Linha extends { pessoa: infer Pessoa }
    ? Omit<Linha, 'pessoa'> & { pessoa: Omit<Pessoa, 'func'> }
    : never
  : never)

/** O mês dividido por pessoas. */
export function repartirMes(contexto: ContextoDaFolha, quantas: number): ParteDoMes[] {
  const { pedido, registros, ponto, baseLegal, apuradoAte, funcionarios } = contexto
  const { repartir, repartirRegistros } = partesDasPessoas(funcionarios, quantas)
  // Stored punches are split in their stored form, and `periodo` goes along so the other side can
  // wrap them again. When `pontos` is an ordinary map, `periodo` stays undefined and nothing is
  // wrapped.
  const porAbrir = ponto.pontos instanceof BatidasGuardadas ? ponto.pontos : null
  const doPonto = Object.entries({ ...ponto, ...(porAbrir && { pontos: porAbrir.guardadas }) }).map(
    ([nome, porPessoa]) => [nome, repartir([...porPessoa], ([id]) => id)] as const,
  )
  // Index `i` must mean the same people in both splits, which is why records and punches go
  // through the same `partesDasPessoas`.
  return repartirRegistros(registros).map((daParte, i) => ({
    pedido,
    baseLegal,
    apuradoAte,
    periodo: porAbrir?.periodo,
    registros: daParte,
    ponto: Object.fromEntries(doPonto.map(([nome, partes]) => [nome, partes[i]])) as ParteDoMes['ponto'],
  }))
}

export function* contasDaParte({
  pedido,
  registros,
  ponto,
  baseLegal,
  apuradoAte,
  periodo,
}: ParteDoMes): Generator<ContaDaParte> {
  const mapas = Object.entries(ponto).map(([nome, dePessoas]) => [nome, new Map(dePessoas)])
  const daParte = { ...pedido, soAlgumasPessoas: true }
  const doPonto = Object.fromEntries(mapas) as RegistrosDoPonto
  if (periodo) doPonto.pontos = new BatidasGuardadas(periodo, ponto.pontos as BatidasGuardadas['guardadas'])
  // `apuradoAte` is set after building, so every part uses the whole month's cut-off instead of
  // one worked out from its own people.
  const contexto = { ...montadorDoContexto()(daParte, registros, doPonto, baseLegal), apuradoAte }
  for (const func of contexto.funcionarios) {
    const linha = linhaDoMes(contexto, func)
    if (!linha) continue
    // Drops the employee record from the result; `juntarContas` puts it back by `id`.
    const { func: _, ...pessoa } = linha.pessoa
    yield { id: func.id, lista: linha.lista, pessoa } as ContaDaParte
  }
}

/** As contas de todas as partes, na ordem em que o mês as teria feito. */
export function juntarContas({ funcionarios }: ContextoDaFolha, contas: readonly ContaDaParte[]): MesCalculado {
  // Accounts may arrive in any order: if B comes before A, walking `funcionarios` still gives A,
  // B. Someone without an account becomes null, just as `separar` would get for a person with no
  // line.
  const contaDe = new Map(contas.map(conta => [conta.id, conta]))
  const comAFicha = (func: Funcionario) => {
    const conta = contaDe.get(func.id)
    return conta ? ({ lista: conta.lista, pessoa: { ...conta.pessoa, func } } as LinhaDoMes) : null
  }
  return separar(funcionarios.map(comAFicha))
}
