/*
 * Turns the calculated month of one person into the sentences that explain it: the schedule in
 * force on the first day, each later change, adjusted days, gaps and lunch rules. Without a
 * schedule a single sentence is returned and nothing else is looked at. Otherwise each helper
 * gives text or a non-text value, and the final filter keeps only the text. Days are ISO strings
 * throughout, so comparing and sorting them as text follows the calendar.
 */
import { type Dia, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import type { AlmocoDaPessoa } from '@/escalas/batidas/turnosDeBatidas'
import { diasAjustadosValidos } from '@/escalas/jornada/escala'
import { escalaZeradaNoPeriodo, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import { horarioDaEscala, type JornadaDaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { seNaoTemPosto, veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import type { FrequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'

/**
 * The hours are left out when the schedule yields none; the type of schedule, or its absence, is
 * still told.
 */
function descrever(jornada: JornadaDaFrequencia): string {
  const horario = horarioDaEscala(jornada)
  return `${jornada.tipoJornada || 'sem tipo de jornada'}${horario ? `, das ${horario.horaEntrada} às ${horario.horaSaida}` : ''}`
}

/** Quem passou a não bater o almoço no meio do mês, ou deixou de ser assim, tem os dois jeitos nele. */
function notaDoAlmoco(almoco: AlmocoDaPessoa, de: Dia, ate: Dia): string | false {
  const [comeca, acaba] = [de, ate].map(dia => naData(almoco, dia).almocoAutomatico === true)
  if (!comeca && !acaba) return false
  // `ate` is the last day of the old value. With an entry ending on 14/03, a month that began
  // automatic says "até 14/03", and one that ended automatic says "a partir de 15/03".
  const virada =
    comeca !== acaba && almoco.anteriores?.findLast(a => a.campo === 'almocoAutomatico' && a.ate < ate)?.ate
  const quando = !virada ? '' : comeca ? `até ${diaEMes(virada)}, ` : `a partir de ${diaEMes(somarDias(virada, 1))}, `
  return `Almoço automático: ${quando}o intervalo é descontado dos dias em que não foi batido.`
}

/** De quem já trabalhava na empresa, e já usava o relógio. */
const notasDosDiasSemLotacao = ({ semLotacao = [], admissao = '', pontoDesde = '' }: JornadaDaFrequencia): string[] =>
  semLotacao.flatMap(({ de, ate }) => {
    // The latest of the three dates opens the gap, and a missing one is an empty string, which
    // sorts first and never wins. For a gap of 01/03 to 11/03 and admission on 11/03, only "em
    // 11/03" is left; had the clock started on 12/03, the start would pass the end and no note
    // would come out.
    const desde = [de, admissao, pontoDesde].sort().at(-1)!
    const quando = desde === ate ? `em ${diaEMes(ate)}` : `de ${diaEMes(desde)} a ${diaEMes(ate)}`
    return desde <= ate ? `Sem lotação ${quando}: um dia sem batidas só é falta se alguém a lançar.` : []
  })

/** Por que escala o mês foi julgado, e o que nela fugiu do comum. */
export function notasDaEscala({ escala, escalaInfo: jornada, opcoes }: FrequenciaDaPessoa, mes: Mes): string[] {
  if (!escala) {
    const semPosto = seNaoTemPosto('Sem lotação ativa')
    return [veOndeTodosTrabalham() ? `${semPosto}: nenhum dia é cobrado como jornada.` : `${semPosto}.`]
  }
  const de = `${mes}-01`
  const ate = ultimoDiaDoMes(mes)
  const { jornadasDosPostos } = escala
  // Days on which something new begins. An earlier schedule stores its last day, so one ending on
  // 15/03 gives 16/03.
  const trocas =
    jornadasDosPostos?.map(({ desde }) => desde) ??
    (jornada.jornadasAnteriores ?? []).map(anterior => somarDias(anterior.ate, 1))
  const descreverNoDia = (dia: Dia) => {
    // Takes the last period begun by that day, which relies on the list being in ascending order.
    // With fewer than two schedules in it, the person's own history answers instead.
    const { jornadas = [] } = jornadasDosPostos?.findLast(({ desde }) => desde <= dia) ?? {}
    return (jornadas.length > 1 ? jornadas : [jornadaNaData(jornada, dia)]).map(descrever).join(', e ')
  }
  const ajustados = diasAjustadosValidos(jornada.diasAjustados).filter(({ data }) => data.startsWith(mes))
  // Gives `false` when no day was adjusted that way, and the filter at the end removes it.
  const mudados = (trabalha: boolean, nome: string) => {
    const dias = ajustados.filter(dia => dia.trabalha === trabalha).map(({ data }) => data)
    return dias.length > 0 && `${nome} por ajuste da escala: ${dias.sort().map(diaEMes).join(', ')}.`
  }
  // A change on the first day is left out of the "A partir de" sentences, since the opening one
  // already describes that day.
  return [
    `Escala: ${descreverNoDia(de)}.`,
    ...trocas.filter(dia => dia > de && dia <= ate).map(dia => `A partir de ${diaEMes(dia)}: ${descreverNoDia(dia)}.`),
    mudados(true, 'Trabalha'),
    mudados(false, 'Folga'),
    ...(jornada.escalaZerada ?? []).filter(p => escalaZeradaNoPeriodo([p], de, ate)).map(p => `${rotuloDoPeriodo(p)}.`),
    (jornada.pontoDesde ?? '') > de &&
      `Usa o relógio desde ${diaBr(jornada.pontoDesde)}: dos dias de antes, só conta o que foi lançado à mão.`,
    ...notasDosDiasSemLotacao(jornada),
    notaDoAlmoco(opcoes, de, ate),
    escala.almocoFixo && `Almoço fixo, das ${escala.almocoSaida} às ${escala.almocoVolta}.`,
  ].filter(nota => typeof nota === 'string')
}
