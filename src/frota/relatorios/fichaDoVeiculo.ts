/*
 * Condenses one car's records into a summary for a period: distance, uses, drivers, fuel, costs,
 * damage and a timeline. The main function first narrows the fleet's records to the car, then to
 * the period, and passes the results to small builders that turn each record into a timeline
 * event. Distance is worked out from the car's wider set of records, because readings from before
 * the period serve as its starting point. Open defects and damage follow rules of their own and
 * may date from before the period.
 */
import type { Periodo } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { diaNoFusoDaFrota, quemEra } from '../regras/frota'
import { IDS_DAS_PARTES, type ParteId } from '../regras/partesDoVeiculo'
import { comCasas, comMilhares, numeroBr } from '../regras/valores'
import { contarPartes } from '../regras/vistoria'
import type { Abastecimento, ManutencaoFrota, ParteDaVistoria, UsoDoVeiculo, Vistoria } from '../tipos'
import { kmRodadoNoPeriodo } from './kmRodado'
import { usosDoPeriodo } from './usosDoPeriodo'

export interface EventoDoVeiculo {
  em: string
  id: string
  tipo: 'retirada' | 'devolucao' | 'abastecimento' | 'defeito' | 'manutencao-aberta' | 'manutencao-concluida'
  titulo: string
  quem: string
  detalhe: string
}

interface CustoPorKm {
  totalCentavos: number
  combustivelCentavos: number
  manutencaoCentavos: number
}

export interface FichaDoVeiculo extends Periodo {
  kmRodado: number | null
  usos: UsoDoVeiculo[]
  /** Os km de quem ainda não devolveu o carro não se sabem. */
  motoristas: { uid: string; nome: string; usos: number; km: number | null }[]
  abastecimentos: Abastecimento[]
  litros: number
  custo: {
    combustivelCentavos: number
    manutencaoCentavos: number
    /** As concluídas no período em que ninguém lançou o custo. */
    manutencaoSemCusto: number
    /**
     * Absent when the distance is null or zero, since there is nothing to divide by.
     */
    porKm?: CustoPorKm
  }
  /**
   * Opened or concluded within the period; one that did both is listed once.
   */
  manutencoes: ManutencaoFrota[]
  /**
   * Not limited to the period, and sorted oldest first, unlike the other lists here.
   */
  defeitosAbertos: ManutencaoFrota[]
  avariasAbertas: { parte: ParteId; registro: ParteDaVistoria }[]
  avariasDaVistoria: Pick<Vistoria, 'id' | 'em' | 'tipo'> | null
  /**
   * A maintenance opened and concluded in the period yields two events here, one for each moment.
   */
  linhaDoTempo: EventoDoVeiculo[]
}

/**
 * Dropping false and empty parts lets callers write optional pieces as conditions without leaving
 * stray separators.
 */
const juntar = (partes: readonly (string | false)[], entre = ' · '): string => partes.filter(Boolean).join(entre)

/**
 * An instant that can't be parsed counts as 0, so it sinks to the end of the list instead of
 * making the comparison NaN.
 */
const doMaisNovo = (a: { em: string }, b: { em: string }): number => (paraMs(b.em) ?? 0) - (paraMs(a.em) ?? 0)

function motoristasDosUsos(usos: readonly UsoDoVeiculo[]): FichaDoVeiculo['motoristas'] {
  const porPessoa = new Map<string, FichaDoVeiculo['motoristas'][number]>()
  for (const { retirada, devolucao, kmRodado } of usos) {
    // Each use must have at least one of the two vistorias; the retirada decides who the driver
    // was when both exist.
    const { uid, nome } = quemEra((retirada ?? devolucao)!)
    // People without a uid are grouped by name, so two of them with the same name become one
    // entry.
    const chave = uid || nome
    const pessoa = porPessoa.get(chave) ?? { uid, nome: nome || 'Sem nome', usos: 0, km: null }
    // An unknown distance leaves the sum as it was, and the total stays null until some use has a
    // known one. Uses of null, 120 and null km give 3 uses and 120 km.
    const km = kmRodado === null ? pessoa.km : (pessoa.km ?? 0) + kmRodado
    porPessoa.set(chave, { ...pessoa, usos: pessoa.usos + 1, km })
  }
  return [...porPessoa.values()].sort((a, b) => b.usos - a.usos || compararTexto(a.nome, b.nome))
}

/**
 * Whatever isn't a Retirada becomes a devolucao here, so the caller has to remove the Mensal
 * vistorias first.
 */
function eventoDaVistoria({ id, em, tipo, km, partes, partesPrevistas, motoristaNome }: Vistoria): EventoDoVeiculo {
  const { comAvaria } = contarPartes(partes, partesPrevistas)
  const avarias = comAvaria > 0 && `${quantidadeComNome(comAvaria, 'avaria marcada', 'avarias marcadas')}`
  return {
    em,
    id,
    tipo: tipo === 'Retirada' ? 'retirada' : 'devolucao',
    titulo: tipo,
    quem: motoristaNome,
    detalhe: juntar([km === null ? 'sem km' : `${comMilhares(km)} km`, avarias]),
  }
}

const eventoDoAbastecimento = (feito: Abastecimento): EventoDoVeiculo => ({
  em: feito.em,
  id: feito.id,
  tipo: 'abastecimento',
  titulo: 'Abastecimento',
  quem: feito.motoristaNome,
  detalhe: juntar([
    feito.litros !== null && `${numeroBr(feito.litros)} L`,
    feito.valorCentavos !== null && formatarCentavos(feito.valorCentavos),
    feito.fornecedor,
  ]),
})

/**
 * The same record opens the timeline as a driver's defect notice or as a maintenance, depending on
 * its origem, not on its current status.
 */
const eventoDaAbertura = (manutencao: ManutencaoFrota): EventoDoVeiculo => {
  const avisado = manutencao.origem === 'aviso'
  return {
    em: manutencao.abertaEm,
    id: manutencao.id,
    tipo: avisado ? 'defeito' : 'manutencao-aberta',
    titulo: avisado ? 'Defeito avisado' : 'Manutenção aberta',
    quem: manutencao.criadoPorNome,
    detalhe: juntar([manutencao.categoriaNome, manutencao.descricao], ' — '),
  }
}

/**
 * The suffix on the id keeps this event distinct from the opening event of the same maintenance,
 * which uses the plain id.
 */
const eventoDaConclusao = (manutencao: ManutencaoFrota): EventoDoVeiculo => ({
  em: manutencao.concluidaEm,
  id: `${manutencao.id}#fim`,
  tipo: 'manutencao-concluida',
  titulo: 'Manutenção concluída',
  quem: manutencao.concluidaPorNome,
  detalhe: juntar([
    manutencao.servico || manutencao.categoriaNome,
    manutencao.custoCentavos === null ? 'sem custo lançado' : formatarCentavos(manutencao.custoCentavos),
    manutencao.oficina,
  ]),
})

interface PedidoDaFicha extends Periodo {
  veiculoId: string
  /**
   * As do período, as últimas de antes dele (de onde se contam os km) e as devoluções, já fora dele, das retiradas dele.
   */
  vistorias: readonly Vistoria[]
  abastecimentos: readonly Abastecimento[]
  manutencoes: readonly ManutencaoFrota[]
  retiradasAbertas: Iterable<string>
}

const ABERTAS: readonly ManutencaoFrota['status'][] = ['aviso', 'aberta']

export function fichaDoVeiculo({ veiculoId, de, ate, ...tudo }: PedidoDaFicha): FichaDoVeiculo {
  const doCarro = <R extends { veiculoId: string }>(registros: readonly R[]) =>
    registros.filter(registro => registro.veiculoId === veiculoId)
  // Days are compared as text, with both ends of the period included, after converting the instant
  // to the fleet's time zone.
  const noPeriodo = (instante: string) => {
    const dia = diaNoFusoDaFrota(instante)
    return dia !== '' && dia >= de && dia <= ate
  }
  // Kept unfiltered by period, because the uses and the distance both need vistorias from outside
  // it.
  const vistorias = doCarro(tudo.vistorias)
  const todosOsAbastecimentos = doCarro(tudo.abastecimentos)
  const manutencoes = doCarro(tudo.manutencoes)

  const usos = usosDoPeriodo({ de, ate }, vistorias, tudo.retiradasAbertas)
  // The data field decides whether a refuelling belongs to the period, while em decides its place
  // in the order.
  const abastecimentos = todosOsAbastecimentos.filter(({ data }) => data >= de && data <= ate).sort(doMaisNovo)
  const abertasNele = manutencoes.filter(({ abertaEm }) => noPeriodo(abertaEm))
  // Cost belongs to the period in which the work was concluded, even if it was opened earlier.
  const concluidas = manutencoes.filter(({ status, concluidaEm }) => status === 'concluida' && noPeriodo(concluidaEm))
  const kmRodado = kmRodadoNoPeriodo({ de, ate }, vistorias, todosOsAbastecimentos)
  const combustivelCentavos = somaDe(abastecimentos, ({ valorCentavos }) => valorCentavos ?? 0)
  const manutencaoCentavos = somaDe(concluidas, ({ custoCentavos }) => custoCentavos ?? 0)
  // Call it only once kmRodado is known to be non-zero, as the guard around the cost block below
  // ensures. Each figure is rounded separately, so the parts may not add up to the total: 149 and
  // 149 centavos over 100 km give 1 and 1, but 3 together.
  const porKm = (centavos: number) => Math.round(centavos / kmRodado!)
  // The latest vistoria up to the end of the period that recorded any parts, even one from before
  // the period. Rejected ones don't count, and those with no parts are skipped so that they can't
  // hide damage noted earlier.
  const comPartes = vistorias
    .filter(({ em, status, partes }) => {
      const dia = diaNoFusoDaFrota(em)
      return dia !== '' && dia <= ate && status !== 'Reprovada' && Object.keys(partes).length > 0
    })
    .sort(doMaisNovo)[0]
  return {
    de,
    ate,
    kmRodado,
    usos,
    motoristas: motoristasDosUsos(usos),
    abastecimentos,
    litros: comCasas(
      somaDe(abastecimentos, ({ litros }) => litros ?? 0),
      2,
    ),
    custo: {
      combustivelCentavos,
      manutencaoCentavos,
      manutencaoSemCusto: concluidas.filter(({ custoCentavos }) => custoCentavos === null).length,
      ...(kmRodado && {
        porKm: {
          totalCentavos: porKm(combustivelCentavos + manutencaoCentavos),
          combustivelCentavos: porKm(combustivelCentavos),
          manutencaoCentavos: porKm(manutencaoCentavos),
        },
      }),
    },
    manutencoes: [...new Set([...abertasNele, ...concluidas])].sort(
      (a, b) => (paraMs(b.abertaEm) ?? 0) - (paraMs(a.abertaEm) ?? 0),
    ),
    defeitosAbertos: manutencoes
      .filter(({ status }) => ABERTAS.includes(status))
      .sort((a, b) => (paraMs(a.abertaEm) ?? 0) - (paraMs(b.abertaEm) ?? 0)),
    avariasAbertas: IDS_DAS_PARTES.flatMap(parte => {
      // With no such vistoria this is undefined for each part, and the damage list comes out
      // empty.
      const registro = comPartes?.partes[parte]
      return registro?.situacao === 'avaria' ? [{ parte, registro }] : []
    }),
    avariasDaVistoria: comPartes ? { id: comPartes.id, em: comPartes.em, tipo: comPartes.tipo } : null,
    linhaDoTempo: [
      ...vistorias.filter(({ tipo, em }) => tipo !== 'Mensal' && noPeriodo(em)).map(eventoDaVistoria),
      ...abastecimentos.map(eventoDoAbastecimento),
      ...abertasNele.map(eventoDaAbertura),
      ...concluidas.map(eventoDaConclusao),
    ].sort(doMaisNovo),
  }
}
