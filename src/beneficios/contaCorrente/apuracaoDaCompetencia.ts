/*
 * Works out one month of benefits for one company: what was bought for each person against what
 * the month turned out to be. apuradorDaCompetencia prepares once what is common to everybody,
 * then apurar is called for each id in pessoasIds with that person's ponto, and resultado is asked
 * for at the end. The people, those without a ficha and the imprint of the data read build up
 * between calls, so a result requested early is partial. apurarCompetencia does the same in one go
 * when the ponto is already loaded.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { type Dia, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { postoPorDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { tetoDoTurno } from '@/ponto/frequencia/apurarMes'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import { lugarNoMes } from '../pedidos/lugarNoMes'
import type { PedidoBeneficio } from '../pedidos/tipos'
import type { DiasDoBeneficio } from '../politica/dias'
import type { MotivoDoDia } from '../politica/tratamentoDoDia'
import { type AbatidoNoMes, abatimentosDoMes } from './acertosDosPedidos'
import { partesDaChave } from './chaveDaConta'
import { compradoNosPedidos, compradoNoutras, type PedidosDoMes } from './comprado'
import { contaDoMesDaPessoa } from './contaDoMes'
import { type ContratosNoMes, contratosNoMes } from './contratoDaConta'
import { postoDoDiaPelasBatidas, turnosAbertosPelasBatidas } from './diasRealizados'
import { impressaoDaBase } from './impressaoDaBase'
import { frequenciaNaConta, type PontoDoMes } from './mesNaConta'
import { nomeDoPosto, realizadoDoMes } from './realizado'
import { contaNoMapa } from './somas'
import type { CompradoDaConta, CompradoNosPedidos, MesDaPessoaNaConta, PorPessoaEConta } from './tipos'

export interface MesAApurar extends PedidosDoMes {
  empresaId: string
  base: BaseDoPedido
  agora: Date
  /** Os que pagam, das outras empresas, com quem mudou para cá ou de cá. */
  deOutras?: readonly PedidoBeneficio[]
}

/**
 * previsto holds only what came from the orders; purchases made outside the system show up in the
 * accounts of pessoas, not there.
 */
export interface CompetenciaApurada {
  baseLida: string
  previsto: CompradoNosPedidos
  pessoas: MesDaPessoaNaConta[]
  semFicha: string[]
  mesmoContrato: ContratosNoMes
}

/**
 * Both levels of the map are copied because accounts are inserted below, and the original is
 * handed back untouched as previsto in the result.
 */
function comAsComprasPorFora(nosPedidos: PorPessoaEConta<CompradoDaConta>, abatidos: PorPessoaEConta<AbatidoNoMes>) {
  const comprado = new Map([...nosPedidos].map(([id, contas]) => [id, new Map(contas)]))
  for (const [funcionarioId, contas] of abatidos)
    for (const [chave, { fora, pedidos }] of contas) {
      // An abatement with no outside purchase adds no account here; it still reaches the person's
      // month through abatido.
      if (!fora) continue
      const { previstoCentavos: centavos, previstoDias: dias, valorDiaCentavos, postoId } = fora
      // Has no order line behind it, so ficha, tabela and integracoes stay null, and pelaEscala
      // marks where the figures came from. The ids go through a Set because the same order may
      // have been noted more than once.
      const porFora = (): CompradoDaConta => ({
        chave,
        ...partesDaChave(chave),
        centavos,
        dias,
        valorDiaCentavos,
        postoId,
        pelaEscala: true,
        pedidos: [...new Set(pedidos)],
        ficha: null,
        tabela: null,
        integracoes: null,
      })
      // The factory only runs when the account is missing: if the month's own orders already
      // bought it, that purchase stands.
      contaNoMapa(comprado, funcionarioId, chave, porFora)
    }
  return comprado
}

/** Sem batida nenhuma, só se sabe como foi o mês se cada dia de trabalho dele tem a ausência lançada, ou a escala zerada. */
function temDiaPorExplicar({ origem, dias, vt, vr }: DiasDoBeneficio, lancadas: ReadonlySet<Dia>): boolean {
  // Without a schedule there are no days to check one by one, so any VT or VR day, or no origin at
  // all, is enough to leave the month unexplained.
  if (origem !== 'escala') return origem === 'nenhuma' || vt > 0 || vr > 0
  // These do not explain a scheduled day with no punch: no reason given, and remote work.
  const semExplicacao: readonly (MotivoDoDia | null)[] = [null, 'remoto']
  // A month with every day before admission also counts as unexplained, and so does an empty list
  // of days. After that, one scheduled day is enough: an absence explains it only if its date was
  // actually entered.
  return (
    dias.every(({ motivo }) => motivo === 'antes-da-admissao') ||
    dias.some(
      ({ data, escala, motivo }) =>
        escala && (semExplicacao.includes(motivo) || (motivo === 'falta' && !lancadas.has(data))),
    )
  )
}

/** Uma pessoa de cada vez: quem chama traz o ponto aos poucos, e no fim pede o resultado. */
export function apuradorDaCompetencia({ base, agora, deOutras = [], ...doMes }: MesAApurar) {
  const { competencia, empresaId, pedidos } = doMes
  const previsto = compradoNosPedidos(doMes)
  const abatidos = abatimentosDoMes(pedidos, competencia, empresaId).porPessoa
  const comprado = comAsComprasPorFora(previsto.porPessoa, abatidos)
  const fichas = mapaPorId(base.funcionarios)
  // The values of that month override the current ones. Only realizadoDoMes receives this mixture;
  // the other steps use base as it came.
  const comoNoMes = { ...base, ...base.noMes(competencia) }
  const impressao = impressaoDaBase(base, competencia)
  const noutras = compradoNoutras(empresaId, deOutras)
  // For 2024-03 this is 2024-02-29; it tells which posto the person was at when the month began.
  const vespera = ultimoDiaDoMes(mesAnterior(competencia))
  const pessoas: MesDaPessoaNaConta[] = []
  const semFicha: string[] = []

  function apurar(funcionarioId: string, ponto: PontoDoMes): void {
    const guardada = fichas.get(funcionarioId)
    const func = guardada && noContratoDoMes(guardada, competencia)
    // Only ids from pessoasIds have an entry here, so apurar must not be called with others.
    const dela = comprado.get(funcionarioId)!
    const compras = [...dela.values()]
    // Without a ficha valid for the month the person is only listed, by the name on the first
    // purchase or else by id, and their punches do not enter the imprint.
    if (!func) return void semFicha.push(compras[0]?.ficha?.nome || funcionarioId)
    const { dias: frequencia, batidas, escalaInfo } = frequenciaNaConta(base, ponto, func, competencia, agora)
    const teto = tetoDoTurno(escalaInfo, competencia)
    const lugar = lugarNoMes(base, func, competencia, compras[0]?.postoId)
    // True both with no punches and with all of them disregarded.
    const semPonto = batidas.every(({ desconsiderada }) => desconsiderada)
    const vivido = realizadoDoMes(comoNoMes, {
      func,
      frequencia,
      semPonto,
      lugar,
      postoDoDia: postoDoDiaPelasBatidas(batidas, teto),
      postoDeAntes: postoPorDia(base.escalas.get(func.id) ?? [], func, ultimoDiaDoMes(competencia))?.(vespera),
      turnosAbertos: turnosAbertosPelasBatidas(batidas, teto),
      vtDoPedido: compras.find(({ beneficio }) => beneficio === 'VT') ?? null,
    })
    // A function so that the dates are gathered only when semPonto holds. An adjustment to the
    // ponto counts as an entry just as a registered absence does.
    const lancadas = () => [
      ...ausenciasPorDia(lugar.ocorrencias).keys(),
      ...(ponto.ajustes.get(funcionarioId) ?? []).map(({ data }) => data),
    ]
    // Has to happen before resultado, which turns the sum into the text of baseLida.
    impressao.somar(funcionarioId, batidas, ponto)
    pessoas.push(
      contaDoMesDaPessoa({
        funcionarioId,
        nome: func.nome,
        previsto: dela,
        realizado: { ...vivido, semPonto: semPonto && temDiaPorExplicar(vivido.dias, new Set(lancadas())) },
        abatido: abatidos.get(funcionarioId),
        noutras: comprado => noutras(funcionarioId, comprado),
        nomeDoPosto: postoId => nomeDoPosto(base, postoId),
      }),
    )
  }

  // People come out in name order, whatever order they were read in; toSorted works on a copy, so
  // the accumulated list keeps its own.
  const resultado = (): CompetenciaApurada => ({
    baseLida: impressao.texto(),
    previsto,
    semFicha,
    mesmoContrato: contratosNoMes(base.funcionarios, competencia),
    pessoas: pessoas.toSorted((a, b) => compararTexto(a.nome, b.nome)),
  })

  return { pessoasIds: [...comprado.keys()], apurar, resultado }
}

/**
 * Every person receives the same ponto object, which must therefore hold the whole month for all
 * of them.
 */
export function apurarCompetencia(mes: MesAApurar, ponto: PontoDoMes): CompetenciaApurada {
  const { pessoasIds, apurar, resultado } = apuradorDaCompetencia(mes)
  for (const id of pessoasIds) apurar(id, ponto)
  return resultado()
}
