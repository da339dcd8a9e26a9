/*
 * Opens the demonstration in a server at a chosen instant and answers, through the application's
 * own calculation functions, the questions the tests ask of it. The clock is faked first, the day
 * and the months are derived from it, the database is filled, and the collections that several
 * questions need are read once. The questions come back as closures over those collections; each
 * calculates on its first call and hands the same promise to later callers. Whoever opens it has
 * to restore the real clock and close the server.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { vi } from 'vitest'
import type { Ativo } from '@/almoxarifado/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { apurarPrazos } from '@/cadastro/prazos/apurarPrazos'
import { lerRegistrosDoDp } from '@/cadastro/servidor/lerRegistrosDoDp'
import type { Cliente, Empresa, Funcionario } from '@/cadastro/tipos'
import { type Mes, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { periodoDeApuracao } from '@/data/calendario/periodoDeApuracao'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { estadoDaAgenda } from '@/escalas/agenda/estadoDaAgenda'
import { comOsTurnos, criarQuadro, diasSeguidos, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { lerAusencias } from '@/escalas/agenda/servidor/lerAusencias'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { faturadoPorMes } from '@/eventos/faturas/eventosAFaturar'
import { noitesPorCobrar } from '@/eventos/faturas/servidor/noitesPorCobrar'
import { lerTitulosDosEventos } from '@/eventos/livros/servidor/lerTitulosDosEventos'
import type { EventoEmLista } from '@/eventos/tipos'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import { cartoesDaCompetencia } from '@/faturamento/central/painel/cartoesDaCompetencia'
import type { EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import { calcularAFaturar, deslocarCompetencia, MESES_DA_JANELA } from '@/faturamento/emitir/aFaturar'
import { inicioDoFaturamentoPorEmpresa, separarAntesDoInicio } from '@/faturamento/emitir/inicioDoFaturamento'
import { lerContextoDoFaturamento } from '@/faturamento/emitir/servidor/contextoDoFaturamento'
import type { ControleDoFaturamento } from '@/faturamento/fechamento/controle'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { conferirFinanceiro } from '@/financeiro/checkup/registrosDoCheckup'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { montarDemonstrativo } from '@/financeiro/demonstrativos/motor/montarDemonstrativo'
import { lerFiltros } from '@/financeiro/demonstrativos/quadro/filtros'
import { FECHAMENTOS_DO_FINANCEIRO, type FechamentoFinanceiro } from '@/financeiro/fechamento/fechamentoDoMes'
import { MESES_DO_PAINEL, numerosDoPainel } from '@/financeiro/fechamento/painel/numerosDoPainel'
import type { Orcamento } from '@/financeiro/orcamento/orcamento'
import type { PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { lerTitulosDoPeriodo } from '@/financeiro/periodo/servidor/lerTitulosDoPeriodo'
import { planoDeContasEfetivo } from '@/financeiro/plano/planoDeContas'
import { depreciacaoPorMes, despesasDaDepreciacao } from '@/financeiro/projecao/depreciacao'
import { calcularMesDeUmaVez } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { checkupDoMes, faltasAntigas } from '@/folha/previa/checkupDoMes'
import { linhasDaPrevia } from '@/folha/previa/lista/linhasDaPrevia'
import { lerRegistrosDoCheckup } from '@/paineis/gestor/servidor/fontes/financeiro'
import { abrirServidor } from '@/servidor'
import { abrirDemonstracao } from './entradas'

const RAIZ = `orgs/${AMBIENTE_DE_DEMONSTRACAO}`

/**
 * Keeps the promise and not the value, so callers that arrive while the first is still pending
 * share one calculation. A rejection is kept too: later calls get the same failure without a new
 * attempt.
 */
const lembrar = <T>(fazer: () => Promise<T>): (() => Promise<T>) => {
  let feito: Promise<T> | undefined
  return () => {
    feito ??= fazer()
    return feito
  }
}

/** A demonstração aberta num instante, e as perguntas que as telas do administrador lhe fazem, de todas as empresas. */
export async function abrirNoInstante(agora: Date) {
  // Comes before the server opens, so that code reading the current date while opening or filling
  // it sees this instant. Timers stay real, or awaited work could stall.
  vi.useFakeTimers({ now: agora, toFake: ['Date'] })
  const hoje = diaNoFuso(agora)
  // The first seven characters of the day are its month: 2027-01-04 gives 2027-01, and ultimo is
  // then 2026-12.
  const mes = hoje.slice(0, 7)
  const ultimo = mesAnterior(mes)
  const servidor = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  await abrirDemonstracao(servidor, hoje)
  const { banco } = servidor

  const ler = <T>(colecao: string, ...filtros: Filtro[]) => banco.buscar<T>(`${RAIZ}/${colecao}`, { filtros })
  // The assertion counts on the demonstration having written config/dp, so this read has to stay
  // after abrirDemonstracao.
  const dp = (await banco.ler<ParametrosDoDp>(`${RAIZ}/config/dp`))!
  const categorias = planoDeContasEfetivo(dp.categoriasFinanceiras)
  const [contratos, postos, clientes, empresas, contas, lotacoes] = await Promise.all([
    ler<Contrato>('contratos'),
    ler<Posto>('postos'),
    ler<Cliente>('clientes'),
    ler<Empresa>('empresas'),
    ler<ContaFinanceira>('contas_financeiras'),
    ler<Lotacao>('escalas'),
  ])
  // Joins the titles of the finance collections with those of the events. Nothing removes
  // duplicates, so a title must come from one of the two readers and not from both.
  async function titulosDe(pedido: PedidoDeTitulos) {
    const daCasa = await lerTitulosDoPeriodo(banco, AMBIENTE_DE_DEMONSTRACAO, pedido)
    const dosEventos = await lerTitulosDosEventos(banco, AMBIENTE_DE_DEMONSTRACAO, pedido, hoje)
    return {
      faturas: daCasa.faturas.concat(dosEventos.faturas),
      despesas: daCasa.despesas.concat(dosEventos.despesas),
    }
  }
  // Shared by the finance panel and the DRE, which therefore read these three collections once
  // between them.
  const dosBens = lembrar(async () => ({
    ativos: await ler<Ativo>('ativos'),
    fechamentos: await ler<FechamentoFinanceiro>(FECHAMENTOS_DO_FINANCEIRO),
    orcamentos: await ler<Orcamento>('orcamentos'),
  }))

  const painelFinanceiro = lembrar(async () => {
    const bens = await dosBens()
    // Both ends of the range count, hence the minus one: for six months ending in 2026-12 the
    // first would be 2026-07.
    const titulos = await titulosDe({
      de: mesAnterior(ultimo, MESES_DO_PAINEL - 1),
      ate: ultimo,
      caixa: true,
      abertos: true,
    })
    const pedido = {
      ...titulos,
      ...{ competencia: ultimo, hoje, categorias, contratos, clientes, postos, contas },
      centrosCusto: [],
      empresas,
    }
    return numerosDoPainel(pedido, { ...bens, temEquipe: true, tributos: null })
  })

  // Gives back a lookup and not a table: the statement is assembled once, and each later call
  // picks one cell by line and month.
  const dre = lembrar(async () => {
    const { ativos, fechamentos, orcamentos } = await dosBens()
    // With no query parameters, lerFiltros has just 'dre' and hoje to go by. The range it returns
    // decides both the titles read and the months depreciated, so the two stay aligned.
    const filtros = lerFiltros(new URLSearchParams(), 'dre', hoje)
    const titulos = await titulosDe({ de: filtros.de, ate: filtros.ate, caixa: true })
    // Worked out from the same titles and then handed to the statement as expenses of its own.
    const depreciacao = depreciacaoPorMes({
      despesas: titulos.despesas,
      ativos,
      fechamentos,
      meses: mesesEntre(filtros.de, filtros.ate),
    })
    const { colunas, linhas } = montarDemonstrativo('dre', { ...filtros, empresaId: '' }, orcamentos, hoje, {
      ...titulos,
      ...{ contratos, postos, categorias, contas },
      pontos: [],
      transferencias: [],
      depreciacao: despesasDaDepreciacao(depreciacao),
    })
    // Flattens the tree with each parent before its children, so that a line at any depth can be
    // found by its id.
    const todas = linhas.flatMap(function abrir(linha): typeof linhas {
      return [linha, ...linha.filhos.flatMap(abrir)]
    })
    return (linhaId: string, daColuna: Mes) => {
      // Total columns are passed over, since their first day may fall in the same month. When no
      // column matches, i is -1 and the cell comes out undefined, as it does for an unknown line.
      const i = colunas.findIndex(({ deDia, total }) => !total && deDia?.startsWith(daColuna))
      return todas.find(({ id }) => id === linhaId)?.celulas[i]
    }
  })

  // One read serves both the overdue receivables and the overdue payables.
  const emAberto = lembrar(() => titulosDe({ de: mes, ate: mes, abertos: true }))

  const checkup = lembrar(async () => {
    const { registros } = await lerRegistrosDoCheckup(banco, AMBIENTE_DE_DEMONSTRACAO, hoje)
    // The two filters let everything through, so the checkup is not narrowed to one company.
    const todos = { daEmpresa: <T>(lista: readonly T[]) => [...lista], faturas: (lista: readonly Fatura[]) => lista }
    return conferirFinanceiro(registros, todos, await baseDoAmbiente(banco, AMBIENTE_DE_DEMONSTRACAO))
  })

  const aFaturar = lembrar(async () => {
    const competencia = ultimo
    const faturas = await ler<Fatura>('faturas')
    const desde = `${deslocarCompetencia(hoje, -MESES_DA_JANELA)}-01`
    const noites = await ler<EventoEmLista>('eventos_em_lista', ['data', '>=', desde])
    // Invoices enter by the end of their period, so one that began before the window and ended
    // inside it still counts.
    const dasNoites = await ler<FaturaDeEvento>('eventos_faturas', ['periodoAte', '>=', desde])
    const lido = calcularAFaturar({
      ...(await lerContextoDoFaturamento(banco, AMBIENTE_DE_DEMONSTRACAO)),
      ...{ hoje, contratos, faturas, empresas, clientes, postos },
      encerramentos: await ler<EncerramentoDeContrato>('contratos_encerramentos'),
      medicoes: await ler<Medicao>('medicoes'),
      eventos: {
        pendentes: await noitesPorCobrar(banco, RAIZ, noites, dasNoites),
        faturadoPorMes: faturadoPorMes(dasNoites),
      },
    })
    const cfg = await banco.ler<ControleDoFaturamento>(`${RAIZ}/config/faturamento`)
    const inicios = inicioDoFaturamentoPorEmpresa({ cfg, contratos, faturas, ate: hoje })
    // The card and the items both come from this separated result, so the number and the list
    // leave out the same things.
    const { resultado } = separarAntesDoInicio(lido, inicios)
    const cartao = cartoesDaCompetencia({ competencia, hoje, faturas, resultado }).find(({ id }) => id === 'a_faturar')!
    // The result can hold other months; the items are cut down to the last one and added to the
    // card's own fields.
    return { ...cartao, itens: resultado.itens.filter(item => item.competencia === competencia) }
  })

  const prazos = lembrar(async () => apurarPrazos(await lerRegistrosDoDp(banco, AMBIENTE_DE_DEMONSTRACAO, hoje)))

  const preFolha = lembrar(async () => {
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_DEMONSTRACAO, { competencia: mes, empresaId: '', hoje })
    const calculado = calcularMesDeUmaVez(contexto)
    // This is the payroll checkup of the current month, and it hides the finance checkup declared
    // above for the rest of this function.
    const checkup = await checkupDoMes(contexto, calculado)
    const { linhas } = linhasDaPrevia({
      ...calculado,
      ...{ contexto, checkup, hoje, empresas, competencia: mes, empresaId: '', fechadas: contexto.fechadas },
      fechada: null,
      periodo: periodoDeApuracao(mes, hoje),
      faltasEmAberto: faltasAntigas(calculado.pessoas, hoje),
      carregando: false,
      erro: null,
    })
    return { linhas, checkup }
  })

  const agenda = lembrar(async () => {
    const doAmbiente = leitorDoAmbiente(banco, AMBIENTE_DE_DEMONSTRACAO)
    const { inicio, periodo } = estadoDaAgenda(new URLSearchParams(), hoje)
    const dias = diasSeguidos(inicio, periodo)
    const ate = dias.at(-1)!
    const funcionarios = await ler<Funcionario>('funcionarios_quadro')
    const ausencias = await lerAusencias(doAmbiente, { de: inicio, ate })
    // Both ends are included, and days written as YYYY-MM-DD compare as text in calendar order.
    const turnos = await doAmbiente('turnos', ['data', '>=', inicio], ['data', '<=', ate])
    // Everything except the shifts goes in here; what comes back is a function that takes the
    // shifts and gives the lines.
    const quadro = criarQuadro({ postos, contratos, escalas: lotacoes, funcionarios, ...ausencias, config: dp, dias })
    return quadro(comOsTurnos(SEM_TURNOS, turnos))
  })

  // The first group holds values already read; nothing in the second has been calculated yet when
  // this returns.
  return {
    ...{ servidor, hoje, mes, ultimo, ler, dp, contas, lotacoes },
    ...{ painelFinanceiro, dre, emAberto, checkup, aFaturar, prazos, preFolha, agenda },
  }
}

export type CasaDeExemplo = Awaited<ReturnType<typeof abrirNoInstante>>
