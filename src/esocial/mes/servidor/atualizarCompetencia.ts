/*
 * Recomputes the stored record of a period for one establishment and for those of the same
 * employer that its state affects. The period is read first, then the others worth redoing, then
 * the totals and settings they share. Lines of each establishment are worked out before any record
 * is built, since each record needs the lines of the others. Every write goes through a
 * transaction that lets a later reading win.
 */
import { setImmediate as darAVez } from 'node:timers/promises'
import { encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { type CompetenciaDoEsocial, ehEnsaio } from '@/cadastro/esocial/competencia'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { agoraEmISO } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { linhasDaEmpresa } from '@/folha/diferencas/folhaComplementar'
import { lerComplementaresDoMes } from '@/folha/diferencas/lerPagamentos'
import type { FolhaComplementar } from '@/folha/diferencas/tipos'
import { mesDaDeclaracao } from '@/folha/parametros/mesJaPago'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { semIndefinidos } from '../../eventos/servidor/mesa'
import type { TotalizadorDoEsocial } from '../../tipos'
import {
  type DadosDaConferencia,
  idDaCompetencia,
  type LinhasDosOutros,
  linhasDoEstabelecimento,
  registroDoPeriodo,
  situacaoDoPeriodo,
} from '../conferirPeriodo'
import { ehAnual, folhaEstaFechada } from '../periodo'
import { outrosEstabelecimentos, temEmpregados } from './estabelecimentos'
import { lerPeriodo, type Periodo } from './lerPeriodo'

type Lido = Awaited<ReturnType<typeof lerPeriodo>>
type Estabelecimento = { periodo: Periodo; dados: Lido }

const caminhoDoRegistro = ({ orgId, empresa, ambiente, perApur }: Periodo) =>
  `orgs/${orgId}/${COLECOES_DO_ESOCIAL.competencias}/${idDaCompetencia(empresa.id, ambiente, perApur)}` as const

/** Os outros cujo registro este muda: todos os do mês fechado, que têm os totais em comum; antes disso, os que o veem de outro jeito. */
async function outrosPorRefazer(periodo: Periodo, dados: Lido): Promise<Estabelecimento[]> {
  const situacao = situacaoDoPeriodo(dados)
  const outros: Estabelecimento[] = []
  for (const outro of await outrosEstabelecimentos(periodo)) {
    const registro = await periodo.banco.ler<CompetenciaDoEsocial>(caminhoDoRegistro(outro))
    // A missing record counts as 'aberta', so while this period is open an establishment without a
    // record is not read for nothing.
    if (situacao === 'fechada' || (registro?.situacao ?? 'aberta') !== situacao)
      outros.push({ periodo: outro, dados: await lerPeriodo(outro) })
  }
  return outros
}

/** As que o contador declara no mês, de todas as empresas. Num ensaio ninguém as declara. */
async function complementaresDeclaradas({ banco, orgId, ambiente, perApur }: Periodo): Promise<FolhaComplementar[]> {
  if (ehAnual(perApur) || ehEnsaio(ambiente)) return []
  const doMes = await lerComplementaresDoMes(leitorDoAmbiente(banco, orgId), perApur)
  return doMes.filter(uma => !uma.canceladaEm && mesDaDeclaracao(uma) === perApur)
}

async function comOsTotais(todos: readonly Estabelecimento[]): Promise<DadosDaConferencia[]> {
  // The caller puts its own period first, so there is an entry at 0; the others are copies of it
  // with another empresa, so these four values hold for all.
  const { banco, orgId, ambiente, perApur } = todos[0]!.periodo
  const totalizadores = await banco.buscar<TotalizadorDoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.totalizadores}`, {
    filtros: [
      ['empresaId', 'in', todos.map(({ periodo }) => periodo.empresa.id)],
      ['competencia', '==', perApur],
      ['ambiente', '==', ambiente],
    ],
  })
  const dp = await banco.ler<ParametrosDoDp>(`orgs/${orgId}/config/dp`)
  const baseLegal = await baseDoAmbiente(banco, orgId)
  const complementares = await complementaresDeclaradas(todos[0]!.periodo)
  return todos.map(({ dados }) => ({
    ...dados,
    totalizadores,
    complementos: complementares.flatMap(uma => linhasDaEmpresa(uma, dados.empresa.id, dados.pessoas)),
    baseLegal,
    encargos: encargosDaEmpresa([dados.empresa], dp, dados.empresa.id),
  }))
}

/**
 * No closed payroll matters only where someone should have been on it; the employee lookup is
 * skipped when the payroll is closed.
 */
async function faltaAFolha({ periodo, dados }: Estabelecimento): Promise<boolean> {
  return !folhaEstaFechada(dados) && (await temEmpregados(periodo))
}

async function guardarRegistro(
  periodo: Periodo,
  { id, ...registro }: CompetenciaDoEsocial,
  em: string,
  retidosDeAgora?: CompetenciaDoEsocial['retidos'],
): Promise<void> {
  const caminho = caminhoDoRegistro(periodo)
  await periodo.banco.transacao(async t => {
    const anterior = await t.ler<CompetenciaDoEsocial>(caminho)
    // ISO times compare as text. If the stored record was read at 12:00:05 and this one at
    // 12:00:03, the stored one stays, apart from retidos; on a tie this one is written.
    if (anterior && (anterior.atualizadaEm ?? '') > em) {
      // Só quem gerou sabe dos retidos, por mais velha que seja a sua leitura.
      if (retidosDeAgora) t.gravar(caminho, { ...anterior, retidos: retidosDeAgora })
      return
    }
    // A closed period drops its retidos. Otherwise the list just handed in wins, even when empty,
    // and without one the stored list is carried over.
    const retidos = registro.situacao === 'fechada' ? undefined : (retidosDeAgora ?? anterior?.retidos)
    // Reabrir a folha aqui não muda o que o governo cobra do mês fechado.
    const guardada = registro.situacao === 'fechada' ? anterior?.conferencia : undefined
    // The stored conferencia fills in only when the new record brings none and the period is
    // closed.
    t.gravar(caminho, semIndefinidos({ ...registro, retidos, conferencia: registro.conferencia ?? guardada }))
  })
}

/**
 * Refaz a situação e a conferência do período, aqui e nos outros estabelecimentos do CNPJ. De duas que se cruzam, fica a que
 * leu por último.
 */
export async function atualizarCompetencia(
  periodo: Periodo,
  lido?: { dados: Lido; em: string } & Pick<CompetenciaDoEsocial, 'retidos'>,
): Promise<void> {
  const { ambiente, perApur } = periodo
  // The time is taken before the read starts, as properties are evaluated in order. Taken
  // afterwards, it could make data read earlier look newer than a change made in between.
  const { em, dados } = lido ?? { em: agoraEmISO(), dados: await lerPeriodo(periodo) }
  const todos = [{ periodo, dados }, ...(await outrosPorRefazer(periodo, dados))]
  const fechado = situacaoDoPeriodo(dados) === 'fechada'
  // One reopened payroll in the group is enough, because the totals are common to all of them.
  const reaberta = fechado && todos.some(um => um.dados.reabertos.includes(perApur))
  let desconhecida = false
  // Once one establishment is found lacking its payroll, ||= stops the remaining lookups.
  if (fechado && todos.length > 1) for (const um of todos) desconhecida ||= await faltaAFolha(um)
  const conferencias = await comOsTotais(todos)
  const linhas: NonNullable<LinhasDosOutros>[] = []
  for (const conferencia of conferencias) {
    // Yields to the event loop between establishments, so that other work isn't held up by the
    // whole group's calculation.
    await darAVez()
    // The empty list keeps positions aligned with conferencias, which the filter by index below
    // relies on.
    linhas.push(fechado && todos.length > 1 ? linhasDoEstabelecimento(conferencia) : [])
  }
  for (const [i, conferencia] of conferencias.entries()) {
    await darAVez()
    // null says the others' lines can't be known yet, while an empty list says there is nothing to
    // add. With three establishments, the second gets the lines of the first and third.
    const dosOutros = desconhecida ? null : linhas.filter((_, j) => j !== i).flat()
    const registro = registroDoPeriodo(conferencia, ambiente, em, dosOutros)
    // Clearing it makes guardarRegistro fall back on the conferencia already stored.
    if (reaberta) registro.conferencia = undefined
    // Only index 0 is the period the caller asked for, so its retidos must not reach the others.
    await guardarRegistro(todos[i]!.periodo, registro, em, i ? undefined : lido?.retidos)
  }
}
