/*
 * Builds the whole cash projection from the records, the request and the legal base. An opening
 * balance is chosen, while payroll, taxes, vacations and fixed bills each return movements and
 * warnings. Their movements join those of invoices and expenses, lose what was already realised,
 * and are pulled up to today when their day has passed. projetarCaixa then turns them and the
 * opening balance into daily balances. The order of the last steps matters, because overdue
 * receipts are recognised by their original day.
 */
import type { Cliente } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Periodo } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { DiasDosTributos } from '@/data/calendario/vencimentos'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type AcompanhamentoDaCobranca, promessasDasFaturas } from '@/faturamento/cobrar/pausaDaCobranca'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import type { ServicosFiscais } from '@/faturamento/fiscal/tipos'
import { avisoDoOrgaoFederal } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Contrato } from '@/faturamento/tipos'
import type { DiariaEnviada } from '@/folha/contas/diariasEnviadas'
import type { DadosDosSaldos } from '../demonstrativos/saldos/saldosDasContas'
import { leitorDaEmpresaQueDeve } from '../recorrentes/empresaQueDeve'
import { chavesLancadas } from '../recorrentes/mesesDaContaFixa'
import { projetarContasFixas } from '../recorrentes/projetarContasFixas'
import type { ContaFixa } from '../recorrentes/tipos'
import { inssRetidoPorEmpresa } from './folha/abaterInssRetido'
import { projetarCompromissosDaFolha } from './folha/compromissosFolha'
import type { MesEstimado } from './folha/estimarMeses'
import { feriasNoCaixa } from './folha/feriasNoCaixa'
import type { FechamentosDoDp } from './folha/folhaJaFechada'
import { avisosDasFolhasVencidas } from './folha/folhasVencidas'
import { quadroDePessoal, type RegistrosDoPessoal } from './folha/quadroDePessoal'
import { rescisoesAPagar } from './folha/rescisoesAPagar'
import { atrasoTipicoPorCliente, fluxoDasDespesas, fluxoDasFaturas, type MovimentoDeCaixa } from './movimentos'
import { mesesDosContratos } from './porFaturar'
import { projetarCaixa } from './projetarCaixa'
import { saldoEmCaixa } from './saldoEmCaixa'
import { compromissosTributos } from './tributos/compromissosTributos'
import { issPeloMunicipioDoPosto } from './tributos/guiasDoIss'

export interface RegistrosDaProjecao extends RegistrosDoPessoal, DadosDosSaldos, FechamentosDoDp {
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  clientes: readonly Cliente[]
  contasFixas: readonly ContaFixa[]
  /** As que ainda não passaram. */
  acordos: readonly AcompanhamentoDaCobranca[]
  fiscal: ServicosFiscais
  diarias?: readonly DiariaEnviada[]
  diasDosTributos: DiasDosTributos
  folhas: readonly MesEstimado[]
}

/** `de` é hoje. */
export interface PedidoDaProjecao extends Periodo {
  empresaId?: string | null
  /** Quem só alcança algumas empresas: o que é do grupo inteiro não é delas, ainda que só veja uma. */
  soUmaParte?: boolean
  /**
   * When true, an unpaid invoice without a standing promise shifts by the customer's usual delay.
   */
  comAtrasos: boolean
  /** Não conta com o que já devia ter entrado: pode não vir a tempo. */
  semOVencido?: boolean
}

function saldoDePartida(registros: RegistrosDaProjecao, { de, empresaId, soUmaParte }: PedidoDaProjecao) {
  const { porConta, totalCentavos, maisAntigoEm, semSaldo } = saldoEmCaixa(registros, de, empresaId)
  // O saldo digitado é do grupo inteiro.
  const deUmaSo = soUmaParte || (empresaId && registros.empresas.length > 1)
  const digitado = deUmaSo ? undefined : registros.config.saldoDeCaixa
  const avisos = semSaldo.length
    ? [`Sem saldo conhecido, e por isso fora do saldo de hoje: ${semSaldo.join(', ')}.`]
    : []
  // Known account balances win over the typed one, even when only some accounts have one; the
  // accounts left out are named in avisos.
  if (porConta.length)
    return {
      centavos: totalCentavos,
      origem: `${porConta.length} conta(s), desde o saldo de ${diaBr(maisAntigoEm)}`,
      avisos,
    }
  // Tests the object and not its amount, so a typed balance of 0 still counts as informed.
  if (digitado) return { centavos: digitado.valorCentavos, origem: `informado em ${diaBr(digitado.em)}`, avisos }
  const aviso =
    'Nenhuma conta tem saldo: a projeção parte de ZERO. Informe o saldo em Contas bancárias ou importe um extrato.'
  return { centavos: 0, origem: 'nenhum saldo informado', avisos: [aviso] }
}

/** A fatura diz a retenção de 2026 ou, se saiu depois, nenhuma. */
function avisosDoOrgaoFederal(
  movimentos: readonly MovimentoDeCaixa[],
  { faturas, contratos }: Pick<RegistrosDaProjecao, 'faturas' | 'contratos'>,
): string[] {
  const [faturaDe, contratoDe] = [mapaPorId(faturas), mapaPorId(contratos)]
  // data is the day the money is expected, not the due date, because the retention depends on the
  // day of payment. A movement whose id finds no invoice is dropped, and a missing contract goes
  // on as null.
  const porSaber = movimentos.filter(({ origem, referenciaId = '', data }) => {
    const fatura = origem === 'fatura' && faturaDe.get(referenciaId)
    return fatura && avisoDoOrgaoFederal(fatura, contratoDe.get(fatura.contratoId ?? '') ?? null, data)
  })
  const centavos = somaDe(porSaber, ({ valorCentavos }) => valorCentavos)
  return centavos
    ? [
        `Os ${formatarCentavos(centavos)} que se esperam de órgãos federais desde 01/01/2027 podem ser outros: ainda não se publicou quanto eles retêm.`,
      ]
    : []
}

/** A projeção inteira, igual na tela e no aviso por e-mail. O que já se pagou ou recebeu está no saldo de partida. */
export function montarProjecao(registros: RegistrosDaProjecao, pedido: PedidoDaProjecao, baseLegal: BaseParaCalculo) {
  const { de: hoje, empresaId, soUmaParte } = pedido
  const { config, contratos, folhasFechadas, adiantamentos, diarias } = registros
  // Only these two lists are cut by company here. registros keeps the full ones, so chavesLancadas
  // below receives the expenses of the whole group.
  const { faturas, despesas } = recortarPorEmpresa({ ...registros, empresaId })
  const [empresas, { riscoDe, lancamentosDaPessoa }] = [
    mapaPorId(registros.empresas),
    quadroDePessoal(registros, baseLegal),
  ]
  const nomeDaEmpresa = (id: string) => empresas.get(id)?.nome ?? 'sem empresa'
  const saldo = saldoDePartida(registros, pedido)
  const fixas = projetarContasFixas({
    ...pedido,
    contas: registros.contasFixas,
    empresaDe: leitorDaEmpresaQueDeve(registros),
    feriadosExtras: config.feriadosExtras,
    jaLancadas: chavesLancadas(registros.despesas),
  })
  const folha = projetarCompromissosDaFolha({
    ...pedido,
    despesas,
    diarias,
    meses: registros.folhas,
    inssRetido: inssRetidoPorEmpresa(faturas, contratos),
    folhasFechadas,
    adiantamentos,
    nomeDaEmpresa,
  })
  const ferias = feriasNoCaixa({ ...registros, ...pedido, riscoDe, lancamentosDaPessoa }, baseLegal)
  const issPorMunicipio = issPeloMunicipioDoPosto({ ...registros, config: registros.fiscal })
  const tributos = compromissosTributos(
    { ...registros, empresaId, soUmaParte, issPorMunicipio, dias: registros.diasDosTributos },
    pedido,
    baseLegal,
  )
  // Each source has the same two lists, movimentos and avisos, so one added here reaches both the
  // balance and the warnings.
  const fontes = [folha, tributos, ferias, fixas]
  // Undefined leaves the promise or the due date as the expected day. The history comes from the
  // invoices already cut by company, so a customer's delay can differ between companies.
  const atrasos = pedido.comAtrasos ? atrasoTipicoPorCliente(faturas) : undefined
  // Realised movements are already in the opening balance, and keeping them would count the money
  // twice. A partly received invoice yields both kinds, and just its open remainder passes.
  const todos = [
    ...fluxoDasFaturas(faturas, hoje, atrasos, promessasDasFaturas(registros.acordos)),
    ...fluxoDasDespesas(despesas, hoje),
    ...fontes.flatMap(fonte => fonte.movimentos),
  ].filter(({ situacao, valorCentavos }) => situacao !== 'realizado' && valorCentavos > 0)
  // Looks at the expected day, not at situacao: with hoje 2026-11-30, an invoice due on 2026-11-20
  // but promised for 2026-12-05 is late, yet does not count here.
  const deviaTerEntrado = ({ entrada, data }: MovimentoDeCaixa) => entrada && data < hoje
  // The filter must run before the dates move: after the map no movement is earlier than hoje, and
  // semOVencido would remove nothing.
  const movimentos = todos
    .filter(movimento => !pedido.semOVencido || !deviaTerEntrado(movimento))
    // A conta programada para ontem, e que ainda não venceu, continua por pagar.
    .map(movimento => (movimento.data < hoje ? { ...movimento, data: hoje } : movimento))
  // Movements after the last day do not enter the daily balances, so the federal warning leaves
  // them out of its amount. One on pedido.ate itself is in.
  const ateOFim = movimentos.filter(({ data }) => data <= pedido.ate)
  const outros = [...avisosDoOrgaoFederal(ateOFim, registros), ...fontes.flatMap(({ avisos }) => avisos)]
  const graves = [...saldo.avisos, ...folha.pulados, ...avisosDasFolhasVencidas(despesas, hoje, nomeDaEmpresa)]
  return {
    projecao: projetarCaixa({ ...pedido, movimentos, saldoInicialCentavos: saldo.centavos }),
    origemDoSaldo: saldo.origem,
    deviaTerEntradoCentavos: somaDe(todos.filter(deviaTerEntrado), ({ valorCentavos }) => valorCentavos),
    resumoDosTributos: tributos.resumo,
    mesesDosContratos: mesesDosContratos(registros, pedido),
    rescisoes: rescisoesAPagar(
      registros.funcionarios.filter(pessoa => passaNaEmpresa(pessoa.empresaId, empresaId)),
      hoje,
    ),
    /** Os que mudam a conta inteira. */
    graves,
    /** Os outros. */
    avisos: [...new Set(outros)].filter(aviso => !graves.includes(aviso)),
  }
}

export type CaixaProjetado = ReturnType<typeof montarProjecao>
