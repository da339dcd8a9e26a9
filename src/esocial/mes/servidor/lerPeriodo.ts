/*
 * Loads what one company's month, or year in the case of the 13th salary, has in the database and
 * returns it as one object. lerPeriodo drives it: closed payrolls and 13th-salary runs are read
 * first, because their months decide which events to look for and their lines decide which people
 * still have to be fetched. Monthly payrolls have their vacation receipts brought up to date
 * before lerPeriodo sees them. The readers share no state beyond the periodo they are given, and
 * periods whose payroll is not closed come back in reabertos.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import type { Ferias } from '@/afastamentos/tipos'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { emFatias } from '@/data/trabalho/emFatias'
import { DECIMO_COM_LINHAS, type DecimoFechado } from '@/folha/decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '@/folha/diferencas/folhaComplementar'
import { filtrosDasPagasNoMes } from '@/folha/diferencas/lerPagamentos'
import type { CabecalhoDaComplementar } from '@/folha/diferencas/tipos'
import { sePagouNoMes } from '@/folha/fechamento/partesDoPagamento'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS, type FolhaFechada, folhaFechadaVigente } from '@/folha/folhaFechada'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { AmbienteDoEvento, EventoEsocial } from '../../tipos'
import { contasDosDemonstrativos, declaradasAntesDaSaida } from '../demonstrativos'
import { comCadaRecibo, comOMesEmQueSeDeclarou, demonstrativosDasPagasAntes } from '../feriasPagasAntes'
import { type DadosDoPeriodo, ehAnual, mesDoPeriodo } from '../periodo'
import { pagosPeloDesligamento } from '../propostasDoS1210'
import { lerFeriasPagasAntes, lerRemuneracoes } from './lerFeriasPagasAntes'

/**
 * perApur is a month such as 2026-11 or, for the annual 13th salary, a bare year such as 2026. It
 * is compared as text with competencia and with String(ano), so the format has to match exactly.
 */
export interface Periodo {
  banco: Banco
  orgId: string
  empresa: Empresa
  ambiente: AmbienteDoEvento
  perApur: string
}

/**
 * Matches empresaId by equality, so a record that carries no company does not come back. Readers
 * that must accept those, such as lerFolhas, run their own query.
 */
export const daEmpresa = <T>({ banco, orgId, empresa }: Periodo, colecao: string, ...filtros: Filtro[]) =>
  banco.buscar<T>(`orgs/${orgId}/${colecao}`, { filtros: [['empresaId', '==', empresa.id], ...filtros] })

export const eventosDaEmpresa = (periodo: Periodo, ...filtros: Filtro[]) =>
  daEmpresa<EventoEsocial>(periodo, COLECOES_DO_ESOCIAL.eventos, ['ambiente', '==', periodo.ambiente], ...filtros)

const DO_CNPJ_INTEIRO = ['S-1280', 'S-1298', 'S-1299']

/** Dos outros estabelecimentos, o que se manda uma vez só e vale para todos. */
async function eventosDoCnpj({ banco, orgId, empresa, ambiente, perApur }: Periodo): Promise<EventoEsocial[]> {
  const ids = idsDoEmpregador(await banco.buscar<Empresa>(`orgs/${orgId}/empresas`), empresa.id)
  // The company itself is left out because eventosDaEmpresa already reads its events, and keeping
  // it would list them twice.
  const outros = ids.filter(id => id !== empresa.id)
  if (!outros.length) return []
  return banco.buscar<EventoEsocial>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.eventos}`, {
    filtros: [
      ['empresaId', 'in', outros],
      ['competencia', '==', perApur],
      ['codigo', 'in', DO_CNPJ_INTEIRO],
      ['ambiente', '==', ambiente],
    ],
  })
}

/** A folha que se fechou antes de haver empresas é da primeira que se cadastrou. */
async function comAPrimeiraEmpresa({ banco, orgId }: Periodo, fechadas: readonly CabecalhoDaFolha[]) {
  if (fechadas.every(({ empresaId }) => empresaId)) return fechadas
  const [primeira] = (await banco.buscar<Empresa>(`orgs/${orgId}/empresas`))
    .map(({ id, criadoEm }) => ({ id, desde: paraMs(criadoEm) ?? 0 }))
    .sort((a, b) => a.desde - b.desde)
  // Only a payroll closed before the oldest company was registered is given to it. One closed
  // later without a company stays without one, and lerPeriodo then picks its lines person by
  // person.
  return fechadas.map(fechada =>
    primeira && !fechada.empresaId && Date.parse(fechada.fechadaEm) < primeira.desde
      ? { ...fechada, empresaId: primeira.id }
      : fechada,
  )
}

async function lerFolhas(periodo: Periodo): Promise<{ folhas: FolhaFechada[]; reabertos: string[] }> {
  const { banco, orgId, empresa, perApur } = periodo
  if (ehAnual(perApur)) return { folhas: [], reabertos: [] }

  const buscar = (filtro: Filtro) =>
    banco.buscar<CabecalhoDaFolha>(`orgs/${orgId}/${FOLHA_COM_LINHAS.colecao}`, { filtros: [filtro] })
  const anterior = mesAnterior(perApur)
  // The payroll of the month itself counts whatever its payment date. Another counts if its
  // payment fell in this month or, with no pagamentoEm, if it is the month just before: for
  // 2026-11, an undated 2026-10 counts and an undated 2026-09 does not.
  const sePagaEm = ({ competencia, pagaDesde, pagamentoEm, pagaAte }: CabecalhoDaFolha) =>
    competencia === perApur ||
    (pagamentoEm ? sePagouNoMes({ pagaDesde, pagamentoEm, pagaAte }, perApur) : competencia === anterior)
  // Uma folha de há mais tempo pode ter alguém que só agora recebeu a diferença.
  const comDiferencas = (await buscar(['pagaAte', '>=', `${perApur}-01`])).filter(sePagaEm)
  // The previous and current months are added by hand because the pagaAte query may not bring
  // them. The set drops repeats, and sorting year-month text gives calendar order.
  const meses = [...new Set([...comDiferencas.map(({ competencia }) => competencia), anterior, perApur])].sort()
  const [folhas, reabertos]: [FolhaFechada[], string[]] = [[], []]
  for (const mes of meses) {
    const contam = (await comAPrimeiraEmpresa(periodo, await buscar(['competencia', '==', mes]))).filter(
      folha => (folha.empresaId ?? empresa.id) === empresa.id && sePagaEm(folha),
    )
    const vigente = folhaFechadaVigente(contam, mes, empresa.id)
    const folha = vigente && (await lerComLinhas(banco, orgId, FOLHA_COM_LINHAS, vigente.id))
    // The company is copied from the header because comAPrimeiraEmpresa fills it in memory only,
    // so the stored payroll may lack it. A month with headers but no payroll in force goes to
    // reabertos; a month with no headers is simply absent.
    if (folha) folhas.push({ ...folha, empresaId: vigente.empresaId })
    else if (contam.length) reabertos.push(mes)
  }
  return { folhas: await comAsFeriasDeAgora(periodo, folhas), reabertos }
}

/**
 * O dia em que as férias se pagaram corrige-se nelas, ainda que a folha já esteja fechada; os valores, não. As que o governo já tem do
 * mês em que se pagaram não se declaram outra vez inteiras.
 */
async function comAsFeriasDeAgora(periodo: Periodo, folhas: readonly FolhaFechada[]): Promise<FolhaFechada[]> {
  const { banco, orgId, perApur } = periodo
  const recibos = folhas.flatMap(({ linhas }) =>
    linhas.flatMap(({ funcionarioId, r }) => r.ferias?.recibos.map(recibo => ({ ...recibo, funcionarioId })) ?? []),
  )
  if (!recibos.length) return [...folhas]
  const filtros: Filtro[] = [[CAMPO_ID, 'in', [...new Set(recibos.map(({ feriasId }) => feriasId))]]]
  const ferias = mapaPorId(await banco.buscar<Ferias>(`orgs/${orgId}/ferias`, { filtros }))
  const comecam = recibos.filter(({ inicio }) => inicio.startsWith(perApur))
  // The payment month comes from the vacation record as it is now, and from the receipt frozen in
  // the payroll when the record has no date. With neither, the receipt adds no month.
  const pagasEm = comecam.flatMap(({ feriasId, pagoEm }) => (ferias.get(feriasId)?.pagoEm || pagoEm)?.slice(0, 7) ?? [])
  const comOMes = comOMesEmQueSeDeclarou(
    await lerRemuneracoes(
      periodo,
      comecam.map(({ funcionarioId }) => funcionarioId),
      [mesAnterior(perApur), ...pagasEm],
    ),
  )
  // The current payment date is put in before comOMes runs, so that it works on the corrected
  // receipt. mudouDepoisDeFechar needs a receipt unpaid at closing and a record that has since
  // left Programada; a vacation no longer found leaves it false.
  return comCadaRecibo(folhas, recibo => {
    const { status, pagoEm } = ferias.get(recibo.feriasId) ?? {}
    return comOMes({
      ...recibo,
      pagoEm: pagoEm || recibo.pagoEm,
      mudouDepoisDeFechar: !recibo.pago && !!status && status !== 'Programada',
    })
  })
}

async function lerDecimos(periodo: Periodo) {
  const { banco, orgId, perApur } = periodo
  const [decimos, reabertos]: [DecimoFechado[], string[]] = [[], []]
  for (const { id, ano, parcela, situacao, ...dias } of await daEmpresa<DecimoFechado>(
    periodo,
    DECIMO_COM_LINHAS.colecao,
  )) {
    // A yearly period takes only the annual run of that year. A monthly one takes any instalment
    // paid in the month, so the annual run can appear in both 2026 and the month it was paid.
    if (ehAnual(perApur) ? parcela !== 'anual' || String(ano) !== perApur : !sePagouNoMes(dias, perApur)) continue
    const decimo = situacao === 'fechada' && (await lerComLinhas(banco, orgId, DECIMO_COM_LINHAS, id))
    if (decimo) decimos.push(decimo)
    else reabertos.push(String(ano))
  }
  return { decimos, reabertos }
}

async function lerComplementares({ banco, orgId, empresa, perApur }: Periodo): Promise<CabecalhoDaComplementar[]> {
  if (ehAnual(perApur)) return []
  const todas = await banco.buscar<CabecalhoDaComplementar>(`orgs/${orgId}/${COMPLEMENTAR_COM_LINHAS.colecao}`, {
    filtros: filtrosDasPagasNoMes(perApur),
  })
  // A complementary payroll without a company counts as this company's, the same rule lerFolhas
  // applies to its headers.
  return todas.filter(({ empresaId, canceladaEm }) => !canceladaEm && (empresaId ?? empresa.id) === empresa.id)
}

/** `empresa` é a do período. `reabertos` são os que têm a folha reaberta: sem eles, o que se gerasse sairia pela metade. */
export async function lerPeriodo(periodo: Periodo): Promise<DadosDoPeriodo & { reabertos: string[] }> {
  const { banco, orgId, perApur } = periodo
  const empresa = naData(periodo.empresa, diaDeReferencia(mesDoPeriodo(perApur)))
  const mensais = await lerFolhas(periodo)
  const anuais = await lerDecimos(periodo)
  // O fechamento de todas as empresas de uma vez traz também a gente das outras, e quem desde então mudou de empresa.
  const fichas = mensais.folhas.some(({ empresaId }) => !empresaId)
    ? await banco.buscar<Funcionario>(`orgs/${orgId}/funcionarios`)
    : await daEmpresa<Funcionario>(periodo, 'funcionarios')
  const pessoas = new Map(mapaPorId(fichas))
  // Asks for the person's company in the payroll's own month, not in perApur: an October payroll
  // paid in November is split by where each person was in October. Someone without a record is
  // left out.
  const daqui = (funcionarioId: string, mes: Mes) => {
    const ficha = pessoas.get(funcionarioId)
    return !!ficha && empresaNoMes(ficha, mes) === empresa.id
  }
  const folhas = mensais.folhas.map(folha =>
    folha.empresaId
      ? folha
      : { ...folha, linhas: folha.linhas.filter(linha => daqui(linha.funcionarioId, folha.competencia)) },
  )
  const { decimos } = anuais
  // Events are looked up under every month being paid, not just perApur. Paying the November
  // payroll and the annual 13th in December gives 2026-12, 2026-11 and 2026.
  const pagos = new Set([
    perApur,
    ...folhas.map(({ competencia }) => competencia),
    ...decimos.filter(d => d.parcela === 'anual').map(({ ano }) => String(ano)),
  ])
  // S-2299 is read on its own, without a month, so it is removed from the first query to keep one
  // from appearing twice.
  const eventos = [
    ...(await eventosDaEmpresa(periodo, ['competencia', 'in', [...pagos]])).filter(({ codigo }) => codigo !== 'S-2299'),
    ...(await eventosDaEmpresa(periodo, ['codigo', '==', 'S-2299'])),
    ...(await eventosDoCnpj(periodo)),
  ]
  const desligados = eventos.filter(evento => pagosPeloDesligamento(evento, perApur).length)
  const citados = [
    ...folhas.flatMap(f => f.linhas),
    ...decimos.flatMap(d => d.linhas),
    ...desligados.map(e => e.referencia),
  ]
  // Fetches one by one the people cited in payrolls, 13th runs or terminations who are no longer
  // in this company's list. This has to come before demonstrativosDasPagasAntes, which receives
  // the same map.
  for (const id of new Set(citados.map(um => um?.funcionarioId))) {
    const transferida = id && !pessoas.has(id) && (await banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/${id}`))
    if (transferida) pessoas.set(id, transferida)
  }
  const tabela = await daEmpresa<RubricaDaEmpresa>(periodo, COLECOES_DO_ESOCIAL.tabelas)
  const doMes = folhas.find(({ competencia }) => competencia === perApur)
  const pagasAntes = doMes ? demonstrativosDasPagasAntes(doMes, await lerFeriasPagasAntes(periodo, doMes), pessoas) : []
  const daFolha = await emFatias(contasDosDemonstrativos({ folhas, decimos }), fazer => fazer())
  return {
    demonstrativos: [...daFolha.flat(), ...pagasAntes],
    perApur,
    empresa,
    folhas,
    decimos,
    pessoas,
    tabela,
    eventos,
    declaradas: declaradasAntesDaSaida(eventos),
    complementares: await lerComplementares(periodo),
    reabertos: [...mensais.reabertos, ...anuais.reabertos],
  }
}
