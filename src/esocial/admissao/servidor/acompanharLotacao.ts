/*
 * Finds the days on which a posting or a manual exception may have changed a person's sindicato,
 * and brings the S-2206 of those days up to date. Writes to a posting or a ficha, an accepted
 * admission and a periodic sweep each gather their own days, and all of them end in
 * acompanharNoDia. There alteracoesDevidas decides which S-2206 are affected, and
 * acompanharAlteracao handles them one by one. Days go in ascending order because each S-2206 is
 * measured against what came before it.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEmQueFoiCriada, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { desdeQuandoNoutroPosto } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { type MesaDoEsocial, naMesaDoServidor } from '../../eventos/servidor/mesa'
import { acompanharAlteracao, alteracoesDepoisDe, anotarNosQueSairam } from './acompanharFicha'
import { mudaComOPosto } from './mudaComOPosto'
import { pessoaAcompanhada } from './porContaPropria'

/**
 * `ate` is the last day of the old state, so the new one starts the day after: ate 2026-05-09
 * gives 2026-05-10.
 */
const diaSeguinte = ({ ate }: { ate: Dia }): Dia => somarDias(ate, 1)

const outrasJornadas = ({ jornadasAnteriores }: Lotacao): Dia[] => (jornadasAnteriores ?? []).map(diaSeguinte)

/**
 * A posting that was closed and reopened starts again after its last closing, not on the day it
 * was created.
 */
const diaEmQueComecou = ({ encerradaEntre, ...lotacao }: Lotacao): Dia =>
  encerradaEntre?.length ? diaSeguinte(encerradaEntre.at(-1)!) : diaEmQueFoiCriada(lotacao)

/** Os dias em que a gravação pôs a pessoa noutro posto ou noutra jornada, ou deixou de a pôr. */
function viradasMexidas(antes: Lotacao | null | undefined, depois: Lotacao | null | undefined): Dia[] {
  // A posting created, deleted or reopened counts as a whole, from the day it began. One of the
  // two must exist, which acompanharLotacao ensures by finding a funcionarioId first.
  if (!antes || !depois || !lotacaoEmVigor(antes)) return [depois ?? antes!].map(diaEmQueComecou)
  const noutroPosto = desdeQuandoNoutroPosto(antes, depois)
  const [velhas, novas] = [outrasJornadas(antes), outrasJornadas(depois)]
  // Keeps the days present on one side only: from [05-05] to [05-05, 05-10] leaves 05-10, and so
  // does the way back.
  const mexidas = [...velhas, ...novas].filter(dia => velhas.includes(dia) !== novas.includes(dia))
  return [...new Set([...(noutroPosto === null ? [] : [noutroPosto || hoje()]), ...mexidas])].sort()
}

/** Os dias cujo S-2206 nasce, se corrige ou se desfaz com o posto que a pessoa passou a ter num dia. */
async function alteracoesDevidas(mesa: MesaDoEsocial, funcionarioId: string, dia: Dia): Promise<Dia[]> {
  const pessoa = await pessoaAcompanhada(mesa, funcionarioId)
  // A day still to come yields nothing now; quemMudouDePosto returns to it once it arrives.
  if (!pessoa?.admitida || dia > hoje()) return []
  const { ficha, empresa, eventos } = pessoa
  // A day that already has an S-2206 is looked at again even if the posto no longer changes
  // anything, or a transfer undone would leave its event behind.
  const jaSeContou = eventos.some(({ codigo, entrada }) => codigo === 'S-2206' && entrada?.dtAlteracao === dia)
  if (!jaSeContou && !(await mudaComOPosto(mesa, ficha, empresa, dia))) return []
  anotarNosQueSairam(mesa, eventos, ['S-2206'])
  // Later S-2206 were compared with a state that has just changed, so they are redone too.
  return [dia, ...alteracoesDepoisDe(eventos, dia)]
}

async function acompanharNoDia(banco: Banco, orgId: string, funcionarioId: string, dia: Dia): Promise<void> {
  for (const devida of await naMesaDoServidor(banco, orgId, mesa => alteracoesDevidas(mesa, funcionarioId, dia)))
    await naMesaDoServidor(banco, orgId, mesa => acompanharAlteracao(mesa, funcionarioId, 'S-2206', devida))
}

export async function acompanharLotacao(
  banco: Banco,
  orgId: string,
  antes: Lotacao | null | undefined,
  depois: Lotacao | null | undefined,
): Promise<void> {
  // On deletion there is no `depois`, and the person comes from `antes`.
  const { funcionarioId } = depois ?? antes ?? {}
  if (!funcionarioId) return
  for (const dia of viradasMexidas(antes, depois)) await acompanharNoDia(banco, orgId, funcionarioId, dia)
}

/** A exceção manual muda de sindicato quem fica no mesmo posto. */
export async function acompanharExcecoes(
  banco: Banco,
  orgId: string,
  { enquadramentoSindical: velhas = [] }: Funcionario,
  { id, enquadramentoSindical: novas = [] }: Funcionario,
): Promise<void> {
  // An exception equal in both lists is left out. One whose `desde` moved from 05-04 to 05-10
  // appears in both versions, so both days are revisited.
  const mexidas = [...velhas, ...novas].filter(uma =>
    [velhas, novas].some(lista => !lista.some(outra => iguais(uma, outra))),
  )
  for (const dia of new Set(mexidas.map(({ desde }) => desde).sort())) await acompanharNoDia(banco, orgId, id, dia)
}

const outrosPostos = ({ anteriores = [] }: Lotacao): Dia[] =>
  anteriores.filter(({ campo }) => campo === 'postoId').map(diaSeguinte)

/** A admissão retrata o primeiro dia: o posto, ou o sindicato, que desde então mudou vem em seguida. */
export async function postosDepoisDaAdmissao(banco: Banco, orgId: string, funcionarioId: string): Promise<void> {
  const ficha = await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/${funcionarioId}`)
  const lotacoes = await banco.buscar<Lotacao>(`orgs/${orgId}/escalas`, {
    filtros: [['funcionarioId', '==', funcionarioId]],
  })
  // Closed postings count as well, since the search does not filter by status; the Set spares a
  // day that turns up in several places.
  const dias = new Set([
    ...(ficha?.enquadramentoSindical ?? []).map(({ desde }) => desde),
    ...lotacoes.flatMap(uma => [diaEmQueComecou(uma), ...outrosPostos(uma), ...outrasJornadas(uma)]),
  ])
  for (const dia of [...dias].sort()) await acompanharNoDia(banco, orgId, funcionarioId, dia)
}

/** A mudança de posto, ou de sindicato, registra-se também antes do dia dela, e o governo só a recebe depois. */
export async function quemMudouDePosto(banco: Banco, orgId: string, desde: Dia): Promise<void> {
  // The window includes both ends, `desde` and today.
  for await (const pagina of banco.paginas<Funcionario>(`orgs/${orgId}/funcionarios`, {}, 500))
    for (const { id, enquadramentoSindical } of pagina)
      for (const { desde: dia } of enquadramentoSindical ?? [])
        if (desde <= dia && dia <= hoje()) await acompanharNoDia(banco, orgId, id, dia)
  for await (const pagina of banco.paginas<Lotacao>(`orgs/${orgId}/escalas`, {}, 500))
    for (const lotacao of pagina.filter(lotacaoEmVigor))
      for (const dia of new Set([...outrosPostos(lotacao), ...outrasJornadas(lotacao)]))
        if (desde <= dia && dia <= hoje()) await acompanharNoDia(banco, orgId, lotacao.funcionarioId, dia)
}
