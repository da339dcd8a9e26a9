/*
 * Gathers what the person was already paid in the month of the exit, outside the severance
 * statement, and shapes it for the termination event to declare. Payroll, vacations and the first
 * 13th-salary instalment are read and turned into statements; those already declared are dropped,
 * and the rest pass through the S-1200 proposals, which supply the items. A blocking pending item
 * there refuses the whole termination.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { comAsLinhasLidas, type RegistroDe } from '@/folha/calculo/registrosDaFolha'
import { DECIMO_COM_LINHAS, type LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import { sePagouNoMes } from '@/folha/fechamento/partesDoPagamento'
import { recibosDeFeriasDoMes } from '@/folha/ferias/recibosDoMes'
import { FOLHA_COM_LINHAS, folhaFechadaVigente } from '@/folha/folhaFechada'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { LinhaDeTabelaDoEsocial } from '../../../empregador/lotacao'
import { COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import type { MesaDoEsocial } from '../../../eventos/servidor/mesa'
import { contasDosDemonstrativos, demonstrativosDasFerias } from '../../../mes/demonstrativos'
import { type CorrigirRecibo, comCadaRecibo, comOMesEmQueSeDeclarou } from '../../../mes/feriasPagasAntes'
import type { EntradaDaRemuneracao } from '../../../mes/montarPeriodicos'
import type { Demonstrativo } from '../../../mes/periodo'
import { impede } from '../../../mes/proposta'
import { propostasDoS1200 } from '../../../mes/propostasDoS1200'
import { fechadosNoGoverno } from '../../../mes/servidor/lerFeriasPagasAntes'
import type { EventoEsocial } from '../../../tipos'
import { NO_GOVERNO_OU_A_CAMINHO } from '../../vinculo'
import type { DemonstrativoDoMesDaSaida } from '../desligamento'

type Termo = Pick<Rescisao['origem'], 'dataDesligamento' | 'calculo' | 'congeladoEm'>

/**
 * A saída costuma ir ao governo antes da folha do mês anterior, que ainda vai declarar as férias pagas nele: só se esse mês já fechou
 * lá sem elas é que a saída as diz inteiras.
 */
async function comOMesDoPagamento(
  mesa: MesaDoEsocial,
  { id: empresaId }: Empresa,
  eventos: readonly EventoEsocial[],
): Promise<CorrigirRecibo> {
  // All the company's months are read once, and the function returned below answers receipt by
  // receipt without reading again.
  const registros = await mesa.buscar<CompetenciaDoEsocial>(COLECOES_DO_ESOCIAL.competencias, [
    'empresaId',
    '==',
    empresaId,
  ])
  const fechou = fechadosNoGoverno(registros, await mesa.ambiente(empresaId))
  const comOMes = comOMesEmQueSeDeclarou(eventos)
  return recibo => {
    // The month of payment, or undefined when the receipt has no payment day.
    const declaradoEm = recibo.pagoEm?.slice(0, 7)
    // Vacations starting 2024-03-04 and paid on 2024-02-28 give 2024-02, earlier than 2024-03: if
    // February is not yet closed at the government, the receipt is marked as declared there. If
    // February is closed, or the payment fell in the starting month, the receipt goes on unmarked.
    const porDeclarar = declaradoEm && declaradoEm < recibo.inicio.slice(0, 7) && !fechou(empresaId, declaradoEm)
    // The mark is put on a copy; comOMes still has the last word, based on the person's events.
    return comOMes(porDeclarar ? { ...recibo, declaradoEm } : recibo)
  }
}

/** A folha do mês, se fechou com a pessoa; se não, as férias dele. E a 1ª parcela do 13º. */
async function pagosNoMes(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresa: Empresa,
  termo: Termo,
  eventos: readonly EventoEsocial[],
): Promise<Demonstrativo[]> {
  const { dataDesligamento, calculo, congeladoEm: fechadaEm } = termo
  const competencia = dataDesligamento.slice(0, 7)
  const dela = ['funcionarioId', '==', ficha.id] as const
  const doMes = ['competencia', '==', competencia] as const
  const fechadas = await mesa.buscar<RegistroDe['fechadas']>(FOLHA_COM_LINHAS.colecao, [...doMes])
  // Reduces the closed payrolls found for the month to the one in force for this company, if any.
  const vigente = folhaFechadaVigente(fechadas, competencia, empresa.id)
  // Lines are filtered by person and month, not by company; joining them to the payroll in force
  // is what ties them to it.
  const linhas = await mesa.buscar<RegistroDe['linhasDoMes']>(FOLHA_COM_LINHAS.linhas, [...dela], [...doMes])
  const comOMes = await comOMesDoPagamento(mesa, empresa, eventos)
  // Payrolls left without lines are dropped, so a non-empty list means the month closed with this
  // person in it. The early return below depends on that.
  const folhas = comCadaRecibo(comAsLinhasLidas(vigente ? [vigente] : [], linhas), comOMes).filter(
    folha => folha.linhas.length,
  )

  const ano = ['ano', '==', Number(competencia.slice(0, 4))] as const
  const decimos = await mesa.buscar<RegistroDe['decimos']>(DECIMO_COM_LINHAS.colecao, [...ano])
  // The query covers the whole year, so company, instalment, closing and payment month are tested
  // here. An instalment paid in another month is left out.
  const primeiras = decimos.filter(
    ({ parcela, situacao, empresaId, ...dias }) =>
      parcela === 'primeira' && situacao === 'fechada' && empresaId === empresa.id && sePagouNoMes(dias, competencia),
  )
  const doDecimo = await mesa.buscar<RegistroDe['saldosDoDecimo']>(DECIMO_COM_LINHAS.linhas, [...dela], [...ano])
  const fechamentos = {
    folhas,
    decimos: comAsLinhasLidas<(typeof primeiras)[0], LinhaDoDecimoFechado>(primeiras, doDecimo),
  }
  // Each account is a function that has to be called to yield its statements; those of other
  // months are then discarded.
  const pagos = contasDosDemonstrativos(fechamentos)
    .flatMap(fazer => fazer())
    .filter(({ perApur }) => perApur === competencia)
  // The closed payroll already went through the receipt correction, so adding the vacations again
  // below would count them twice.
  if (folhas.length) return pagos

  const ferias = await mesa.buscar<Ferias>('ferias', [...dela])
  // Vacations that would start after the last day are ignored: with an exit on 2024-03-15, a start
  // on 2024-03-20 does not enter. The pay base comes from the severance calculation, as there is
  // no payroll with the person to take it from.
  const { recibos } = recibosDeFeriasDoMes(
    ferias.filter(({ inicio }) => inicio <= dataDesligamento),
    competencia,
    {
      remuneracaoBaseCentavos: calculo.remuneracaoCentavos,
      funcionario: ficha,
      perfis: [],
    },
    await baseDoAmbiente(mesa.banco, mesa.orgId),
  )
  const { id: funcionarioId, nome: funcionarioNome } = ficha
  // Without a payroll, the receipts get here the same correction they would have had in it.
  const pessoa = { funcionarioId, funcionarioNome, recibos: recibos.map(comOMes) }
  return [...pagos, ...demonstrativosDasFerias({ competencia, fechadaEm }, pessoa)]
}

/**
 * The identifiers of the statements of that month's S-1200 events that are at the government or on
 * the way. Drafts and refusals do not count, so what they hold can still go with the termination.
 */
const jaDeclarados = (eventos: readonly EventoEsocial[], competencia: string) =>
  eventos
    .filter(e => e.codigo === 'S-1200' && e.competencia === competencia)
    .filter(({ situacao }) => NO_GOVERNO_OU_A_CAMINHO.includes(situacao))
    .flatMap(({ entrada }) => (entrada as unknown as EntradaDaRemuneracao).demonstrativos.map(um => um.ideDmDev))

/** No mês da saída não há S-1200: o que se pagou dele fora do termo só o desligamento pode declarar. */
export async function demonstrativosDoMesDaSaida(
  mesa: MesaDoEsocial,
  ficha: Funcionario,
  empresa: Empresa,
  termo: Termo,
  tabelas: readonly LinhaDeTabelaDoEsocial[],
): Promise<DemonstrativoDoMesDaSaida[]> {
  const perApur = termo.dataDesligamento.slice(0, 7)
  const ambiente = await mesa.ambiente(empresa.id)
  const daPessoa = await mesa.eventos(['referencia.funcionarioId', '==', ficha.id])
  // Has to precede the search for declared statements: one sent in another environment must not
  // hide a payment from this one.
  const eventos = daPessoa.filter(evento => evento.ambiente === ambiente)
  const declarados = jaDeclarados(eventos, perApur)
  // Matching by ideDmDev keeps a payment already sent in an S-1200 from being declared twice.
  const pagos = (await pagosNoMes(mesa, ficha, empresa, termo, eventos)).filter(um => !declarados.includes(um.ideDmDev))
  // The person goes in as active and without an exit day, on a copy, so that the proposals treat
  // them as someone still on staff in that month. The payroll list is empty because the statements
  // are already made.
  const { propostas } = propostasDoS1200({
    perApur,
    empresa,
    tabela: tabelas.filter((linha): linha is RubricaDaEmpresa => linha.tipo !== 'lotacao'),
    folhas: [],
    demonstrativos: pagos,
    pessoas: new Map([[ficha.id, { ...ficha, status: SITUACAO_ATIVO, desligamentoEm: '' }]]),
  })
  const pendencias = propostas.flatMap(proposta => proposta.pendencias)
  // One blocking item is enough to refuse, and the error carries the whole list, including the
  // milder ones. If none blocks, the milder ones are not passed on.
  if (pendencias.some(impede))
    throw new RecusaDoEsocial('O que a pessoa já recebeu do mês da saída ainda não pode ser declarado.', pendencias)
  return propostas.flatMap(({ entrada }) =>
    entrada.demonstrativos.map(({ ideDmDev, itens }) => {
      // The proposal gives the items, while the payment day and net amount come from the original
      // statement with the same identifier. With no match they become null and 0.
      const { dtPgto = null, liquidoCentavos = 0 } = pagos.find(um => um.ideDmDev === ideDmDev) ?? {}
      return { ideDmDev, dtPgto, liquidoCentavos, itens }
    }),
  )
}
