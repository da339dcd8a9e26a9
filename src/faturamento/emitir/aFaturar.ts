/*
 * Works out what each contract, measurement, one-off invoice and event is worth per month, and
 * what of it still has to be invoiced. The data is indexed once in a reader, which builds a
 * context per contract and month and turns sources into lines. The main calculation walks the
 * months from oldest to newest, gathering all lines and one summary per month. Two smaller entry
 * points use the same reader, to read one contract in one month and to recalculate lines under
 * another due date.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, type Mes, somarMeses } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { faturaCancelada } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import type { EventosAFaturar } from '@/eventos/faturas/eventosAFaturar'
import type { Ator } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { calendarioDoContrato } from '../contratos/calendarioDeFaturamento'
import { clientesQueTeve, contratoDaFatura, contratoNoMes } from '../contratos/contratoNoMes'
import {
  contratoAteOEncerramento,
  contratosAteOEncerramento,
  type EncerramentoDeContrato,
} from '../contratos/contratoSituacao'
import { canceladaDoMes } from '../fatura/digitadoParaOMes'
import { competenciaDaFatura, totaisPorCompetencia } from '../fatura/faturaNoTempo'
import { normalizarCompetencia } from '../fatura/leitura'
import { faltaEmitir } from '../fatura/situacaoDaFatura'
import type { ControleDoFaturamento } from '../fechamento/controle'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import type { Medicao } from '../medir/tipos'
import type { Contrato, Fatura } from '../tipos'
import { fonteDaAvulsa, fonteDaMedicao, fonteDoContrato, mesPorRenovar } from './fontesDoMes'
import { type ContextoDaLinha, linhaAFaturar, linhaDoEvento, linhaSemContrato } from './linhaAFaturar'
import type { ItemAFaturar, ResultadoDoAFaturar } from './tipos'
import { brutoPorSituacao, comRealizacao, somaDoCampo } from './totais'

/**
 * Counts the months before the current one, so the window holds 25: seen from 2026-11, it runs
 * from 2024-11 to 2026-11.
 */
export const MESES_DA_JANELA = 24

export type ContextoDoFaturamento = Pick<ContextoDaLinha, 'centralLigada' | 'config' | 'fonte' | 'calendarioUtil'>

export interface ContextoDoAFaturar extends ContextoDoFaturamento {
  hoje: Dia
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  medicoes: readonly Medicao[]
  faturas: readonly Fatura[]
  empresas: readonly Empresa[]
  clientes: readonly Cliente[]
  postos: readonly Posto[]
  eventos?: EventosAFaturar
  /** Diz desde que mês cada empresa fatura por aqui. */
  cfgFat?: ControleDoFaturamento | null
  /** Sem ela, de todas. */
  empresaId?: string | null
  /** Quem não vê todos os clientes e empresas não recebe as faturas dos outros: os meses deles pareceriam por faturar. */
  quem?: Ator | null
}

/**
 * Takes a month or a full day. Anchoring on day 1 keeps short months out of the sum: 2026-01-31
 * plus one gives 2026-02.
 */
export const deslocarCompetencia = (competencia: Mes, n: number): Mes =>
  somarMeses(`${competencia.slice(0, 7)}-01`, n).slice(0, 7)

/**
 * Builds the index key from an id and a normalised month, so different spellings of the same month
 * meet. Writing and looking up must both go through it.
 */
const noMes = (id: string | undefined, competencia: unknown): string => `${id} ${normalizarCompetencia(competencia)}`

/** Tudo é agrupado uma vez só: varrer as faturas a cada linha cresce com o quadrado dos contratos. */
function leitorDeContratos(dados: ContextoDoAFaturar) {
  const { hoje, centralLigada, config, fonte, calendarioUtil, cfgFat } = dados
  const [empresas, clientes, faturaPorId] = [
    mapaPorId(dados.empresas),
    mapaPorId(dados.clientes),
    mapaPorId(dados.faturas),
  ]
  const postos = agruparPor(dados.postos, ({ clienteId }) => clienteId)
  // Holds the contract's invoices from all months, for rules that look at its history; the next
  // index narrows them to one month.
  const doContrato = agruparPor(dados.faturas, ({ contratoId }) => contratoId)
  const faturas = agruparPor(dados.faturas, fatura => noMes(fatura.contratoId, fatura.competencia))
  const medicoes = agruparPor(dados.medicoes, ({ contratoId }) => contratoId)
  const encerramentos = agruparPor(dados.encerramentos, ({ contratoId }) => contratoId)
  // Clients that have, in a given month, a live invoice tied to no contract. It only feeds a flag
  // in the context; cancelled invoices do not raise it.
  const avulsas = new Set(
    dados.faturas
      .filter(fatura => !fatura.contratoId && !faturaCancelada(fatura))
      .map(fatura => noMes(fatura.clienteId, competenciaDaFatura(fatura))),
  )
  const dasFaturas = ({ id }: Contrato, competencia: Mes) => faturas.get(noMes(id, competencia)) ?? []
  // Expects the contract as it stood in that month, because the client, the company and the
  // calendar are looked up from its fields. A client or company that is not found becomes null.
  function contextoDe(contrato: Contrato, competencia: Mes, vencimentoEscolhido?: Dia): ContextoDaLinha {
    const cliente = clientes.get(contrato.clienteId) ?? null
    const calendario = calendarioDoContrato(contrato, cliente)
    const doMes = dasFaturas(contrato, competencia)
    const dele = encerramentos.get(contrato.id) ?? []
    return {
      hoje,
      centralLigada,
      config,
      fonte,
      calendarioUtil,
      contrato,
      competencia,
      cliente,
      calendario,
      faturaPorId,
      cfgFat,
      empresas,
      empresa: empresas.get(contrato.empresaId ?? '') ?? null,
      faturasDoContrato: doContrato.get(contrato.id) ?? [],
      cancelada: canceladaDoMes(doMes, contrato.id, competencia),
      postosDoCliente: clientesQueTeve(contrato).flatMap(id => postos.get(id) ?? []),
      vivas: faturasVivasDoContratoNoMes(doMes, contrato.id, competencia),
      porRenovar: mesPorRenovar({ contrato, competencia, hoje }, dele),
      encerramentos: dele,
      jaFoiMedido: (medicoes.get(contrato.id) ?? []).some(medicao => medicao.competencia < competencia),
      prazoAtestoDias: calendario.prazoAtestoDias,
      vencimentoEscolhido,
      clienteTemAvulsa: avulsas.has(noMes(contrato.clienteId, competencia)),
    }
  }
  return {
    // The stored contract is used for its id, while the version valid in the month supplies the
    // terms.
    doMes(gravado: Contrato, competencia: Mes, vencimentoEscolhido?: Dia) {
      const contexto = contextoDe(contratoNoMes(gravado, competencia), competencia, vencimentoEscolhido)
      // Matching by prefix also accepts a measurement whose month is written with a day, such as
      // 2026-10-01 for 2026-10.
      const doMes = (medicoes.get(gravado.id) ?? []).filter(medicao => medicao.competencia.startsWith(competencia))
      // Measurements replace the contract as the source and are not added to it: two in the month
      // give two sources, and the contract's own is used only when there are none. Adding both
      // would count the month twice.
      const fontes = doMes.length ? doMes.map(medicao => fonteDaMedicao(medicao, contexto)) : fonteDoContrato(contexto)
      return { fontes, linhas: fontes.flatMap(uma => linhaAFaturar(uma, contexto)) }
    },
    /** Também as de quem já não tem o contrato, que as recebe como ele era então. */
    aMais: (gravado: Contrato, competencia: Mes, vencimentoEscolhido?: Dia, serve = (_deEntao: Contrato) => true) =>
      dasFaturas(gravado, competencia)
        .filter(uma => uma.adicional && faltaEmitir(uma))
        .flatMap(uma => {
          // An extra invoice may belong to an earlier holder of the contract, so the filter and
          // the context both use the contract as that invoice knew it.
          const deEntao = contratoDaFatura(gravado, uma)
          if (!serve(deEntao)) return []
          return linhaAFaturar(fonteDaAvulsa(uma), contextoDe(deEntao, competencia, vencimentoEscolhido))
        }),
  }
}

/** As linhas de um contrato só, que volta com a vigência cortada no encerramento. */
export function linhasDoContratoNoMes(
  dados: ContextoDoAFaturar,
  gravado: Contrato,
  competencia: Mes,
  vencimentoEscolhido?: Dia,
) {
  // Only this contract's terminations are needed, and the term is cut before the month's version
  // is chosen.
  const encerramentos = dados.encerramentos.filter(({ contratoId }) => contratoId === gravado.id)
  const contrato = contratoNoMes(contratoAteOEncerramento(gravado, encerramentos), competencia)
  return { contrato, linhas: leitorDeContratos(dados).doMes(contrato, competencia, vencimentoEscolhido).linhas }
}

/** A retenção segue o dia do pagamento: com outro vencimento, a linha conta-se de novo. */
export function comOutrosVencimentos(
  itens: readonly ItemAFaturar[],
  vencimentos: ReadonlyMap<string, Dia>,
  dados: ContextoDoAFaturar,
): readonly ItemAFaturar[] {
  // With nothing to change, the same array goes back and no index is built.
  if (!vencimentos.size) return itens
  const contratos = mapaPorId(contratosAteOEncerramento(dados.contratos, dados.encerramentos))
  // One reader serves every item, so the indexes are not rebuilt for each recalculated line.
  const ler = leitorDeContratos(dados)
  return itens.map(item => {
    const dataVencimento = vencimentos.get(item.chave)
    if (!dataVencimento) return item
    // Event lines and others without a contract find nothing here and go to the fallback below.
    const contrato = contratos.get(item.contratoId ?? '')
    const linhas = contrato
      ? [
          ...ler.doMes(contrato, item.competencia, dataVencimento).linhas,
          ...ler.aMais(contrato, item.competencia, dataVencimento),
        ]
      : []
    // One contract can yield several lines in a month, so the right one is found by its key. If
    // none matches, the item keeps its amounts and only the due date changes.
    return linhas.find(({ chave }) => chave === item.chave) ?? { ...item, dataVencimento }
  })
}

/** Pergunta-se a cada contrato em cada mês: os limites da pessoa leem-se uma vez. */
function deQuemLe({ empresaId, quem }: ContextoDoAFaturar) {
  // With no person given, there are no limits and only the company filter applies.
  const limites = quem ? limitesDaPessoa('contratos', quem) : []
  // Judges the contract as it stood at the time, so a contract that changed company counts, month
  // by month, for whoever held it.
  return (deEntao: Contrato): boolean =>
    passaNaEmpresa(deEntao.empresaId, empresaId) &&
    (!limites.length || passaNosFiltros(limites, { id: deEntao.id, dados: { ...deEntao } }))
}

/** O que contratos e medições valem em cada mês da janela, e o que disso ainda não tem fatura emitida. */
export function calcularAFaturar(dados: ContextoDoAFaturar): ResultadoDoAFaturar {
  const contratos = contratosAteOEncerramento(dados.contratos, dados.encerramentos)
  const ler = leitorDeContratos(dados)
  const eraDeQuemLe = deQuemLe(dados)
  // A que outra empresa emitiu quando tinha o contrato continua a dizer que o mês já se cobrou.
  const { faturas } = recortarPorEmpresa({
    empresaId: dados.empresaId,
    faturas: dados.faturas,
    despesas: [],
    contratos,
  })
  // The summary takes the invoiced amount net of credits, from the invoices already narrowed to
  // the chosen company.
  const faturado = totaisPorCompetencia(faturas)
  const meses = Array.from({ length: MESES_DA_JANELA + 1 }, (_, i) =>
    deslocarCompetencia(dados.hoje, i - MESES_DA_JANELA),
  )
  // Invoices with no contract that still have to be issued; no contract would bring them in, so
  // they are added month by month below.
  const semContrato = agruparPor(
    faturas.filter(fatura => !fatura.contratoId && faltaEmitir(fatura)),
    competenciaDaFatura,
  )
  const noites = agruparPor(dados.eventos?.pendentes ?? [], ({ data }) => data.slice(0, 7))
  const itens: ItemAFaturar[] = []
  // Besides returning the summary, each step appends its lines to itens, which therefore come out
  // in month order.
  const porCompetencia = meses.map(competencia => {
    // The filter looks at the month's version, yet the contract passed on is the stored one, since
    // the reader resolves the version again.
    const lidos = contratos
      .filter(contrato => eraDeQuemLe(contratoNoMes(contrato, competencia)))
      .map(contrato => ler.doMes(contrato, competencia))
    // Sources feed the forecast and lines feed the amounts by situation. They are kept apart
    // because one source may give several lines or none.
    const fontes = lidos.flatMap(lido => lido.fontes)
    const linhas = lidos.flatMap(lido => lido.linhas)
    // Must be taken before the extras are added: it means clients billed by contract or
    // measurement this month, and the extra invoices would widen it.
    const comContrato = new Set(linhas.map(({ clienteId }) => clienteId))
    // Goes through all contracts, not just those that passed above: an extra is judged by the
    // contract of its own time, which may belong to the reader when the month's version does not.
    linhas.push(...contratos.flatMap(contrato => ler.aMais(contrato, competencia, undefined, eraDeQuemLe)))
    for (const prevista of semContrato.get(competencia) ?? [])
      linhas.push(linhaSemContrato(prevista, competencia, dados.hoje, comContrato.has(prevista.clienteId)))
    // Event lines are kept in their own variable because, unlike the extras, they also enter the
    // forecast and the count of sources.
    const dosEventos = (noites.get(competencia) ?? []).map(evento => linhaDoEvento(evento, dados.hoje))
    linhas.push(...dosEventos)
    itens.push(...linhas)
    // Events already invoiced are no longer pending, so their value is put back into the forecast:
    // 1,000 pending and 4,000 invoiced make 5,000.
    const faturadoEventosCentavos = dados.eventos?.faturadoPorMes[competencia] ?? 0
    return comRealizacao({
      competencia,
      previstoCentavos:
        somaDoCampo(fontes, 'previstoCentavos') + somaDoCampo(dosEventos, 'previstoCentavos') + faturadoEventosCentavos,
      glosaCentavos: somaDoCampo(fontes, 'glosaCentavos'),
      ...brutoPorSituacao(linhas),
      fontes: fontes.length + dosEventos.length,
      faturadoCentavos: faturado.get(competencia)?.liquidoDeCreditosCentavos ?? 0,
      faturadoEventosCentavos,
    })
  })
  // The period starts on day 1 of the oldest month and ends today, not at the end of the current
  // month.
  return { itens, porCompetencia, limiteMeses: MESES_DA_JANELA, desde: `${meses[0]}-01`, ate: dados.hoje }
}
