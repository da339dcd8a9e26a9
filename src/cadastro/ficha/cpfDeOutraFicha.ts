import type { MudancaDeDocumento, Procura } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { type Chave, chavesAReservar, formasEscritas } from '@/data/chaves/catalogo'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'

/** Sem o nome: a outra pode ser de uma empresa que quem grava não vê. */
export const CPF_DE_OUTRA_ATIVA = 'Já existe um cadastro com este CPF.'

export const comEsteCpf = (chave: Chave): Filtro[] => [['cpf', 'in', formasEscritas(chave)]]

export const haOutraAtiva = (doCpf: readonly Funcionario[], id: string): boolean =>
  doCpf.some(outra => outra.id !== id && estaAtivaEm(outra))

/**
 * O portal manda os códigos de uma pessoa ao e-mail da ficha que tem o CPF dela: outra ficha com o mesmo número, feita por quem nem a
 * vê, ficava com eles. A de quem saiu não impede que a pessoa volte com uma nova.
 */
export function temCpfDeOutraAtiva({ id, antes, depois }: MudancaDeDocumento, procurar?: Procura): boolean {
  const voltou = !!antes && !!depois && !estaAtivaEm(antes) && estaAtivaEm(depois)
  const { reservar } = chavesAReservar('funcionarios', voltou ? null : antes, depois)
  const doCpf = reservar.flatMap(chave => procurar?.<Funcionario>('funcionarios', comEsteCpf(chave)) ?? [])
  return haOutraAtiva(doCpf, id)
}
