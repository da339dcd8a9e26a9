/*
 * Gathers from the database what the cash projection of a whole environment needs and hands it to
 * montarProjecao. The order of the reads matters: accounts and reconciliations give the known
 * balances, these give the day from which movements are needed, and that day shapes the later
 * queries. Staff records are read once and serve both the estimate of the payroll months and the
 * projection itself. The function writes nothing, and a read that fails rejects the whole call
 * instead of giving a partial projection.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import type { Ferias } from '@/afastamentos/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { EscalaZerada, Extra, Lotacao, Posto, RiscoDoPosto } from '@/escalas/tipos'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { AcompanhamentoDaCobranca } from '@/faturamento/cobrar/pausaDaCobranca'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { lerServicosFiscais } from '@/faturamento/fiscal/lerServicosFiscais'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { CabecalhoDoAdiantamento } from '@/folha/adiantamento/adiantamentoGuardado'
import { buscaDasDiarias } from '@/folha/contas/diariasEnviadas'
import type { CabecalhoDaFolha } from '@/folha/folhaFechada'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import type { SessaoDeConciliacao } from '../../conciliacao/casar/tipos'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { contasDoCaixa, inicioDosMovimentos, pontosDeSaldo } from '../../demonstrativos/saldos/saldosDasContas'
import { juntarTitulos } from '../../periodo/buscasDoPeriodo'
import { lerTitulosDoPeriodo } from '../../periodo/servidor/lerTitulosDoPeriodo'
import { planoDeContasEfetivo } from '../../plano/planoDeContas'
import type { ContaFixa } from '../../recorrentes/tipos'
import { type AjustesDoCaixa, diasDeVencimento } from '../ajustesDoCaixa'
import { buscasDaProjecao } from '../buscasDaProjecao'
import { estimarMeses } from '../folha/estimarMeses'
import { type CaixaProjetado, montarProjecao } from '../montarProjecao'

/** A do grupo inteiro, como a tela a abre; mas sem contar com o que já devia ter entrado. */
export async function projecaoDoAmbiente(
  banco: Banco,
  ambiente: string,
  periodo: Periodo,
  ajustes: AjustesDoCaixa | null,
): Promise<CaixaProjetado> {
  const raiz = `orgs/${ambiente}`
  // Each filter is one more argument, and none means the whole collection is read.
  const ler = <T>(colecao: string, ...filtros: Filtro[]) => banco.buscar<T>(`${raiz}/${colecao}`, { filtros })
  // Stored settings override the defaults field by field at the top level only: a stored object or
  // list replaces the default one entirely. With no stored document, the defaults remain.
  const config = { ...PARAMETROS_DO_DP_PADRAO, ...(await banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`)) }
  const contas = await ler<ContaFinanceira>('contas_financeiras')
  const pontos = pontosDeSaldo(contas, await ler<SessaoDeConciliacao>('conciliacoes'))
  // Movements may be needed from before the period, since a balance last known on an earlier day
  // has to be carried forward to the start. Using periodo.de directly in the queries would lose
  // what was paid in between.
  const desde = inicioDosMovimentos(contasDoCaixa(contas), pontos, periodo.de)
  const buscas = buscasDaProjecao(periodo, desde)
  // Titles are read over the range in buscas.titulos. The events are read twice because their
  // invoices also need a range of their own; from that second read only the invoices are used
  // below.
  const titulos = await lerTitulosDoPeriodo(banco, ambiente, buscas.titulos)
  const dosEventos = await lerTitulosDosEventos(banco, ambiente, buscas.titulos, periodo.de)
  const faturasDosEventos = await lerTitulosDosEventos(banco, ambiente, buscas.faturasDosEventos, periodo.de)
  // The extra holidays come from the merged settings, so this has to follow their reading. The
  // result splits in two: the days of the taxes go into the records, those of the commitments into
  // the payroll estimate.
  const { compromissos, tributos } = diasDeVencimento(ajustes, config.feriadosExtras)
  const baseLegal = await baseDoAmbiente(banco, ambiente)
  // Kept as a separate object because estimarMeses receives just this, while the records below
  // spread the same values. Both therefore work from the same reading of staff, shifts and posts.
  const pessoal = {
    config,
    empresas: await ler<Empresa>('empresas'),
    funcionarios: await ler<Funcionario>('funcionarios'),
    ferias: await ler<Ferias>('ferias', buscas.ferias),
    escalas: await ler<Lotacao>('escalas'),
    zeradas: await ler<EscalaZerada>('escalas_zeradas', buscas.zeradas),
    postos: await ler<Posto>('postos'),
    riscos: await ler<RiscoDoPosto>('postos_risco'),
    lancamentos: await ler<LancamentoDaPrevia>('lancamentos_previa', buscas.lancamentos),
  }
  // Invoices come from four reads and expenses from three, each with its own criterion, and
  // juntarTitulos makes a single list of each. A new source of titles has to enter these lists to
  // reach the projection.
  const registros = {
    ...pessoal,
    contas,
    pontos,
    diasDosTributos: tributos,
    faturas: juntarTitulos([
      await ler<Fatura>('faturas', buscas.faturas),
      titulos.faturas,
      faturasDosEventos.faturas,
      dosEventos.faturas,
    ]),
    despesas: juntarTitulos([
      await ler<Despesa>('despesas', buscas.fixasLancadas),
      titulos.despesas,
      dosEventos.despesas,
    ]),
    transferencias: await ler<Transferencia>('transferencias', ['em', '>=', desde]),
    contratos: await ler<Contrato>('contratos'),
    encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
    clientes: await ler<Cliente>('clientes'),
    acordos: await ler<AcompanhamentoDaCobranca>('faturas_cobranca', buscas.promessas),
    contasFixas: await ler<ContaFixa>('contas_fixas'),
    folhasFechadas: await ler<CabecalhoDaFolha>('folhas_fechadas', buscas.fechamentos),
    adiantamentos: await ler<CabecalhoDoAdiantamento>('adiantamentos_fechados', buscas.fechamentos),
    diarias: await ler<Extra>('extras', ...buscaDasDiarias(buscas.mesesDaFolha)),
    categorias: planoDeContasEfetivo(config.categoriasFinanceiras),
    fiscal: lerServicosFiscais(await banco.ler(`${raiz}/config/servicos_fiscais`)),
    folhas: await estimarMeses(pessoal, { ...periodo, dias: compromissos }, baseLegal),
  }
  // The two flags are fixed here, so callers can't choose another treatment of overdue titles. The
  // reserve letter depends on that when it states an overdue amount as not counted.
  return montarProjecao(registros, { ...periodo, comAtrasos: true, semOVencido: true }, baseLegal)
}
