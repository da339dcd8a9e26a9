/*
 * Splits a month's people into those whose days could be judged and those whose schedule did not
 * allow it, with the reason. The records in the request are indexed by person once; each person
 * then goes through the contract, assignment and schedule checks before the punches are grouped
 * into turns and handed to the monthly calculation. Whoever is not to be judged gives null and
 * enters neither list. The line builder also works alone, with a memory that receives a person's
 * inputs next to the calculation, so the calculation can be skipped.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contaNoMes } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, diasDoMes, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import { almocoDaPessoa } from '@/escalas/batidas/turnosDeBatidas'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import {
  jornadaParaFrequencia,
  type PessoaDaFrequencia,
  type Tolerancias,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoDoMes, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import type { AjusteDeFrequencia, Batida } from '../tipos'
import { apurarTurnosDoMes, type OpcoesDaApuracao, turnosDaCompetencia } from './apurarMes'
import { diasSemLotacao } from './diasSemLotacao'
import type { PessoaApurada, PessoaNaoApurada } from './faltas'
import { ajustesPorDia, type ContextoDaFrequencia, periodosDeFeriasDe } from './frequenciaDaPessoa'

type Pessoa = PessoaDaFrequencia &
  Pick<Funcionario, 'nome' | 'vinculo' | 'tipoJornada' | 'status' | 'contratacaoCancelada'>
interface PessoaComBatidas extends PessoaApurada {
  /** Os dias em que se sabe que veio, e não a que horas. */
  semEntrada: readonly Dia[]
}
/**
 * Null is for whoever is not judged; the other two shapes are told apart by having `dias` or
 * `motivo`, which is what separar tests, so neither key may be added to the other shape.
 */
type Linha = PessoaComBatidas | PessoaNaoApurada | null

export interface PedidoDasFaltas<P extends Pessoa = Pessoa> extends Pick<OpcoesDaApuracao, 'feriadosExtras'> {
  competencia: string
  funcionarios: readonly P[]
  escalas: Registros<Lotacao>
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ajustes: Registros<AjusteDeFrequencia>
  /** Sem elas, cada dia de trabalho de umas férias seria uma falta. */
  ferias?: Registros<Ferias>
  tolerancias?: Tolerancias
  calendarios?: ContextoDaFrequencia['calendarios']
  /** Só os dias em que a pessoa estava num destes postos. */
  nosPostos?: readonly string[]
  agora?: Date
  /** De quem chama de novo a cada batida, com o mesmo `agora`: só se apura outra vez quem mudou. */
  memoria?: MemoriaPorPessoa<Linha>
}

export interface FaltasDoMes {
  pessoas: PessoaApurada[]
  naoApurados: PessoaNaoApurada[]
}

const SEM_ESCALA = 'a lotação não diz a escala — nenhum dia é cobrado como jornada'
/**
 * One shared list, so a person without records hands the same reference to the memory each time,
 * where a fresh [] would be a new object.
 */
const NADA: readonly never[] = []

/** Quem deixou o posto a meio do mês acaba-o sem escala, mas teve uma. */
const temEscala = (lotacao: Lotacao, mes: Mes): boolean =>
  [ultimoDiaDoMes(mes), ...diasDoMes(mes)].some(dia => !!jornadaNaData(lotacao, dia).tipoJornada?.trim())

/** Dá a linha de cada pessoa; nula para quem não se julga. */
export function montadorDeLinhas<P extends Pessoa>(pedido: PedidoDasFaltas<P>): (pessoa: P) => Linha {
  const { competencia, tolerancias, feriadosExtras, calendarios, nosPostos, memoria } = pedido
  // An invalid month answers null for everyone, so both lists come out empty and no date is
  // calculated from it.
  if (!ehMes(competencia)) return () => null
  const { agora = new Date() } = pedido
  // The index is built once per builder and the returned function only looks up the id. Omitted
  // records, as `ferias` may be, count as an empty list.
  const de = <T extends { funcionarioId: string }>(registros: Registros<T> = NADA) => {
    const porId = separados(registros)
    return ({ id }: P) => porId.get(id) ?? NADA
  }
  const escalas = de(pedido.escalas)
  const pontos = de(pedido.pontos)
  const ocorrencias = de(pedido.ocorrencias)
  const ajustes = de(pedido.ajustes)
  const ferias = de(pedido.ferias)

  function apurar(daFicha: P): Linha {
    const pessoa = noContratoDoMes(daFicha, competencia)
    if (ehFreelancer(pessoa) || !contaNoMes(pessoa, competencia, diaNoFuso(agora))) return null
    const lotacoes = escalas(pessoa)
    const lotacao = lotacaoDoMes(lotacoes, pessoa, competencia)
    // The freelancer test runs again here because the assignment has its own tipoJornada, apart
    // from what the person's record says.
    if (!lotacao || ehFreelancer({ tipoJornada: lotacao.tipoJornada })) return null
    const postoNoDia = postoPorDia(lotacoes, pessoa, ultimoDiaDoMes(competencia))
    const emVarios = postosDoDia(lotacoes, pessoa)
    const quem = { funcionarioId: pessoa.id, funcionarioNome: pessoa.nome }
    if (!temEscala(lotacao, competencia)) return { ...quem, motivo: SEM_ESCALA }
    const daLotacao = jornadaParaFrequencia(lotacao, pessoa)
    // Without `calendarios` the calendario stays undefined, and the monthly calculation then falls
    // back to feriadosExtras.
    const opcoes: OpcoesDaApuracao = {
      ...tolerancias,
      ...almocoDaPessoa(pessoa),
      feriadosExtras,
      calendario: calendarios?.vivido(postoNoDia ?? lotacao.postoId, emVarios),
      ferias: periodosDeFeriasDe(ferias(pessoa)),
    }
    // Turns are kept by the day of the schedule they fulfil: a night shift begun on the 31st keeps
    // its exit from the 1st, and that exit does not count for the next month.
    const turnosBatidos = turnosDaCompetencia(pontos(pessoa), competencia, daLotacao)
    const diasBatidos = () => turnosBatidos.map(({ dia }) => dia)
    const freq = apurarTurnosDoMes({
      mes: competencia,
      turnosBatidos,
      ausencias: ocorrencias(pessoa),
      jornada: { ...daLotacao, semLotacao: diasSemLotacao(lotacoes, competencia, diasBatidos) },
      opcoes,
      lancadas: ajustesPorDia(ajustes(pessoa)),
      agora,
    })
    // Having had a schedule at some point in the month is not enough: the calculation looks at the
    // one in force on the month's last day, and its refusal becomes the reason.
    if (!freq.apuravel) return { ...quem, motivo: freq.motivoNaoApuravel ?? '' }
    const ondeEstava = (dia: Dia) => {
      const posto = postoNoDia?.(dia) ?? lotacao.postoId
      return calendarios?.ondeSeEspera(posto, dia, emVarios) ?? posto
    }
    // The whole month is calculated first and the days are filtered afterwards, so turns and
    // absences are judged in full even when only some posts were asked for.
    const dias = nosPostos ? freq.dias.filter(({ data }) => nosPostos.includes(ondeEstava(data))) : freq.dias
    const semEntrada = freq.diasComBatidaFaltando.flatMap(({ data, falta }) => (falta === 'entrada' ? data : []))
    return { ...quem, dias, semEntrada }
  }

  // What is common to everyone and can change a line. The instant becomes a number and the
  // tolerances become text, so equal values in new objects still compare equal.
  const deTodos = [competencia, +agora, JSON.stringify([tolerancias, feriadosExtras]), calendarios, nosPostos]
  return pessoa => {
    const entradas = [deTodos, pessoa, [escalas, pontos, ocorrencias, ajustes, ferias].map(dela => dela(pessoa))]
    return memoria ? memoria(pessoa.id, entradas, () => apurar(pessoa)) : apurar(pessoa)
  }
}

const separar = (linhas: readonly Linha[]): FaltasDoMes => ({
  pessoas: linhas.filter(linha => linha !== null && 'dias' in linha),
  naoApurados: linhas.filter(linha => linha !== null && 'motivo' in linha),
})

/**
 * The builder is created once, before the map, so the records are not indexed again for each
 * person.
 */
export const apurarFaltasDoMes = <P extends Pessoa>(pedido: PedidoDasFaltas<P>): FaltasDoMes =>
  separar(pedido.funcionarios.map(montadorDeLinhas(pedido)))
