import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { type BaseDosAdicionais, baseDosAdicionais, comAHoraDaPessoa } from '@/convencoes/regua/adicionais'
import { type Dia, ehDiaIso, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDaBatida, opcoesDoResumo } from '@/escalas/batidas/turnosDeBatidas'
import { cargaDaEscala } from '@/escalas/jornada/escala'
import { escalaDe12Horas } from '@/escalas/jornada/familiaDaEscala'
import { type ContratoDosPostos, horarioDoContrato, horarioDoPosto } from '@/escalas/jornada/horarioDoPosto'
import { cargaDoDia, jornadaComHorario, jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { horasPorSemanaDaPessoa, lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { competenciasDoPeriodo, mediaDeVariaveisDoAquisitivo } from '@/folha/adicionais/mediaDeVariaveis'
import type { Diaria } from '@/folha/adicionais/semAsDiarias'
import { horasLancadasNoMes } from '@/folha/lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { tetoDoTurno } from '@/ponto/frequencia/apurarMes'
import type { Batida } from '@/ponto/tipos'
import type { Ferias } from '../tipos'

/** O que as férias pagam além do salário e não está na ficha. */
export interface TrabalhoDoAquisitivo {
  batidas: readonly Batida[]
  /** Com as encerradas: cada turno se mede pela jornada do seu dia, e não pela do posto de hoje. */
  lotacoes: readonly Lotacao[]
  /** Dizem as horas da lotação que não tem as suas. */
  postos: readonly Posto[]
  contratos: readonly ContratoDosPostos[]
  /** As dos mesmos meses: o que se pagou como diária não entra na média. */
  diarias: readonly Diaria[]
  riscoDoPosto?: RiscoComNome | null
  /** Todos os da pessoa: as gratificações de todo mês são salário, e as horas lançadas à mão contam na média. */
  lancamentos?: readonly LancamentoDaPrevia[]
  /** Os da convenção da pessoa, que valem no lugar dos parâmetros. */
  adicionais?: BaseDosAdicionais | null
  /** Os meses em que a pessoa esteve sempre afastada, ou de licença-maternidade: não contam na média. */
  semTrabalho?: readonly Mes[]
}

export type DatasDoRecibo = Pick<Ferias, 'aquisitivoDe' | 'aquisitivoAte' | 'inicio'>

/**
 * Doze meses inteiros. O aquisitivo que começa no meio do mês toca treze: fica de fora o primeiro, que pode ser o da
 * admissão, ou o último, se as férias começam antes de ele acabar.
 */
export function periodoDaMedia({ aquisitivoDe, aquisitivoAte, inicio }: DatasDoRecibo): Periodo | null {
  if (!ehDiaIso(aquisitivoDe) || !ehDiaIso(aquisitivoAte) || aquisitivoDe > aquisitivoAte) return null
  const meses = competenciasDoPeriodo(aquisitivoDe, aquisitivoAte)
  const acabou = ultimoDiaDoMes(meses.at(-1)!) < inicio
  const doze = meses.length > 12 ? (acabou ? meses.slice(-12) : meses.slice(-13, -1)) : meses
  return { de: `${doze[0]}-01`, ate: ultimoDiaDoMes(doze.at(-1)!) }
}

interface PedidoDaMedia {
  ficha: Funcionario
  parametros: Pick<ParametrosDoDp, 'noturno' | 'horaExtra'>
  trabalho: TrabalhoDoAquisitivo | undefined
  /** O que a pessoa ganha por mês neste dia: a hora é a de então, também a de quem trabalhava menos por semana. */
  remuneracaoBaseCentavos: number
  dia: Dia
}

const SEM_MEDIA =
  'Esta conta não tem média de horas extras nem de adicional noturno. Confira antes se a pessoa os recebeu.'

/** CLT, art. 142, §§ 5º e 6º: as horas do aquisitivo, pagas pela hora de quando as férias começam. */
export function mediaDasFerias({ ferias, ...pedido }: Omit<PedidoDaMedia, 'dia'> & { ferias: Ferias }) {
  const media = mediaDosMeses(periodoDaMedia(ferias), 'do aquisitivo', { ...pedido, dia: ferias.inicio })
  return media.temHoras ? media : { ...media, avisos: [SEM_MEDIA] }
}

/** As que a folha de cada mês somou às do ponto: as que se repetem, só até ao mês do dia de que se pergunta. */
function horasLancadas({ ficha, trabalho, dia }: PedidoDaMedia, meses: readonly Mes[]) {
  const lancamentos = trabalho?.lancamentos?.filter(({ quantidadeMinutos }) => quantidadeMinutos) ?? []
  const ate = lancamentos.length ? dia.slice(0, 7) : ''
  return new Map(
    meses
      .filter(mes => mes <= ate)
      .flatMap(mes => {
        const horas = horasLancadasNoMes(lancamentos, mes, noContratoDoMes(ficha, mes).empresaId)
        return horas.extraComum + horas.extraDomFer + horas.noturno ? [[mes, horas] as const] : []
      }),
  )
}

/** `deOnde` diz, nos avisos, que meses são estes. */
export function mediaDosMeses(periodo: Periodo | null, deOnde: string, pedido: PedidoDaMedia) {
  const { ficha, parametros, trabalho, dia } = pedido
  const { noturno, extra: horaExtra } = trabalho?.adicionais ?? baseDosAdicionais(parametros)
  const deTodos = { noturno, extra: horaExtra }
  const { semTrabalho = [] } = trabalho ?? {}
  const doPeriodo = periodo ? competenciasDoPeriodo(periodo.de, periodo.ate) : []
  const meses = doPeriodo.filter(mes => !semTrabalho.includes(mes))
  const lancadas = horasLancadas(pedido, meses)
  if (!periodo || !trabalho || !(trabalho.batidas.length || lancadas.size))
    return { centavos: 0, minutos: 0, regras: deTodos, temHoras: false, semPonto: meses.length, avisos: [] }

  const { batidas, lotacoes, postos, contratos, diarias } = trabalho
  const lotacao = lotacaoNoPeriodo(lotacoes, ficha, periodo)
  const previsto = horarioDoContrato(horarioDoPosto({ lotacao, cargo: ficha.cargo, postos, contratos }))
  const horasPorSemana = horasPorSemanaDaPessoa(contratoNaData(ficha, dia), lotacoes, dia, previsto)
  const regras = comAHoraDaPessoa(deTodos, horasPorSemana)
  const jornadas = jornadaParaFrequencia(lotacao, ficha, previsto)
  const noFim = jornadaComHorario(jornadas, periodo.ate)
  const jornada = cargaDaEscala(noFim)
  const extra = {
    jornada,
    params: regras.extra,
    jornada12x36: escalaDe12Horas(noFim.tipoJornada),
    doze36NoDia: (dia: Dia) => escalaDe12Horas(jornadaNaData(jornadas, dia).tipoJornada),
    previstoDoDia: (dia: Dia) => cargaDoDia(jornadas, dia),
  }
  const { mediaCentavos, minutosTotais, minutosExtraTotais } = mediaDeVariaveisDoAquisitivo({
    batidas,
    inicio: periodo.de,
    fim: periodo.ate,
    salarioCentavos: pedido.remuneracaoBaseCentavos,
    noturno: regras.noturno,
    extra,
    ...opcoesDoResumo(ficha, Math.max(...meses.map(mes => tetoDoTurno(jornadas, mes)))),
    escala: jornadas,
    diarias,
    lancadas,
    semTrabalho,
  })
  const comPonto = new Set(batidas.map(batida => diaDaBatida(batida).slice(0, 7)))
  const semPonto = meses.filter(mes => !comPonto.has(mes) && !lancadas.has(mes)).length
  const avisos = [
    semPonto > 0 &&
      `Sem ponto neste sistema em ${semPonto} dos ${meses.length} meses ${deOnde}: na média, contam zero.`,
    comPonto.size > 0 &&
      jornada.origem === 'padrao' &&
      'A pessoa não tem jornada na escala: a média saiu sem as horas extras do ponto.',
  ]
  const minutos = minutosTotais + minutosExtraTotais
  return {
    centavos: mediaCentavos,
    minutos,
    regras,
    temHoras: true,
    semPonto,
    avisos: avisos.filter(aviso => aviso !== false),
  }
}
