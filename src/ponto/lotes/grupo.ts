/*
 * Decides which people a batch is for, from the company, client, post and search text chosen, and
 * puts that choice into words. The filters add up: a person must pass all those that are filled
 * in. Everything is worked out from the `CadastroDoPonto` received, and the company is the one the
 * person had in the month asked for.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { textoCasa } from '@/data/ui/listas/busca'
import type { ContratoDosPostos } from '@/escalas/jornada/horarioDoPosto'
import { lotacaoAtivaPorPessoa, type PostoDaPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { estaNoRecorte, type Recorte } from '../folhaManual/quemTemFolha'

export interface CadastroDoPonto {
  /** Também quem já esteve na empresa escolhida no alto: `pessoasDoGrupo` diz quem estava nela no mês. */
  funcionarios: readonly Funcionario[]
  aVista: (empresaId?: string | null) => boolean
  escalas: readonly Lotacao[]
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  empresas: readonly Empresa[]
  contratos: readonly ContratoDosPostos[]
  config: ParametrosDoDp
  postosDe: ReadonlyMap<string, readonly PostoDaPessoa[]>
}

/** De cada pessoa, vem primeiro a ativa pela qual a frequência a julga. */
export function comAPrincipalNaFrente(escalas: readonly Lotacao[]): Lotacao[] {
  const ativas = escalas.filter(({ status }) => status === 'Ativo')
  // A Set keeps the place of the first insertion, so the chosen ones are not repeated further on:
  // from [a, b, c] with b chosen comes [b, a, c]. It compares by reference, so this needs
  // `lotacaoAtivaPorPessoa` to hand back the same objects. Those that are not active stay in the
  // list, behind.
  return [...new Set([...lotacaoAtivaPorPessoa(ativas).values(), ...escalas])]
}

/** O que está vazio não filtra. */
export interface Grupo {
  empresaId: string
  clienteId: string
  postoId: string
  busca: string
}

export const TODOS: Grupo = { empresaId: '', clienteId: '', postoId: '', busca: '' }

/**
 * An empty post becomes an empty list, not a list holding an empty id.
 */
export const recorteDoGrupo = ({ clienteId, postoId }: Grupo): Recorte => ({
  clienteId,
  postoIds: postoId ? [postoId] : [],
})

export function pessoasDoGrupo(cadastro: CadastroDoPonto, grupo: Grupo, mes: Mes): Funcionario[] {
  const { funcionarios, aVista, postosDe } = cadastro
  const { empresaId, clienteId, postoId, busca } = grupo
  const recorte = recorteDoGrupo(grupo)
  // Client and post are tested together on the same post of the person, not one on each. Someone
  // with no entry in `postosDe` drops out once either is chosen, but stays while both are empty. A
  // search made of spaces does not filter.
  return funcionarios.filter(
    pessoa =>
      aVista(empresaNoMes(pessoa, mes)) &&
      (!empresaId || empresaNoMes(pessoa, mes) === empresaId) &&
      (!(clienteId || postoId) || postosDe.get(pessoa.id)?.some(posto => estaNoRecorte(posto, recorte))) &&
      (!busca.trim() || textoCasa(busca, pessoa.nome, pessoa.matricula, pessoa.cargo)),
  )
}

export function descricaoDoGrupo({ empresas, clientes, postos }: CadastroDoPonto, grupo: Grupo): string {
  // An id that is not in the list gives undefined, and that part is left out of the sentence
  // below.
  const nomeEm = (lista: readonly { id: string; nome?: string }[], procurado: string) =>
    lista.find(({ id }) => id === procurado)?.nome
  const partes = [
    nomeEm(empresas, grupo.empresaId),
    nomeEm(clientes, grupo.clienteId),
    nomeEm(postos, grupo.postoId),
    grupo.busca.trim() && `busca “${grupo.busca.trim()}”`,
  ]
  return partes.filter(Boolean).join(' · ') || 'Todos os colaboradores'
}
