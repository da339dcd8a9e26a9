/*
 * Lists the warnings about working time: what the clock lacks, and what it shows but the payroll
 * does not pay by itself. Most entries look at the person's apuracao, already calculated, and
 * return a falsy value when there is nothing to say. Where caso returns text, that text is the
 * detail shown after the name, so the helpers above the list build it and give '' for no case.
 * Hours that must be entered by hand are shown next to those already entered, leaving the
 * comparison to the reader.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { ehTempoParcial } from '@/cadastro/vinculo'
import { diaEMes, duracaoEmHoras } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { saoAsHorasDeUmDia } from '@/escalas/jornada/escala'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import { formatarHorasDecimais } from '../../adicionais/valorDaHora'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { lotacaoDaFolha } from '../../calculo/trabalhoDoMes'
import { horasJaPagas } from '../../lancamentos/horasJaPagas'
import { horasDosLancamentos } from '../../lancamentos/lancamentosDoMes'
import type { Conferencias } from './conferencia'
import { foraPorMotivoRegistrado } from './faltas'

/**
 * Zero minutes give '', which horasPorLancar filters out and the night check turns into a plain
 * true.
 */
const jaLancadas = (minutos: number, deQue: string): string =>
  minutos ? `já se lançaram ${duracaoEmHoras(minutos)} de ${deQue}` : ''

/**
 * Taken from folgasTrabalhadas, but descansosEmFalta goes through the same functions and must keep
 * the same shape: a date and its minutes.
 */
type HorasDoDia = PessoaDaPrevia['apuracao']['folgasTrabalhadas'][number]

/**
 * Zero minutes means a day worked without known hours: it prints "21/04" alone, where 660 minutes
 * print "11h00 em 21/04".
 */
export const folgaEmTexto = ({ data, minutos }: HorasDoDia): string =>
  minutos ? `${duracaoEmHoras(minutos)} em ${diaEMes(data)}` : diaEMes(data)

/** "8h00 em 17/10 e 6h00 em 24/10": o que se lança à mão. Se o que já se lançou são estas horas, só quem o fez o sabe. */
function horasPorLancar(horas: readonly HorasDoDia[], { r }: PessoaDaPrevia): string {
  // Leaves before looking at the entries: overtime entered by hand is no case when no hours are
  // owed.
  if (!horas.length) return ''
  // Common overtime and that of Sundays and holidays are added up, since either may be the payment
  // of these hours. With 180 minutes owed and 180 entered, the text is "3h00 em 11/03; já se
  // lançaram 3h00 de hora extra". The entry does not remove the case.
  const { extraComum, extraDomFer } = horasDosLancamentos(r.lancamentos)
  return [emLista(horas.map(folgaEmTexto)), jaLancadas(extraComum + extraDomFer, 'hora extra')]
    .filter(Boolean)
    .join('; ')
}

export const horasEmFolga = (pessoa: PessoaDaPrevia): string =>
  horasPorLancar(pessoa.apuracao.folgasTrabalhadas, pessoa)

export const horasDeDescansoEmFalta = (pessoa: PessoaDaPrevia): string =>
  horasPorLancar(pessoa.apuracao.descansosEmFalta, pessoa)

/** "2h00 de hora extra lançadas, e 2h05 no ponto". */
export const horasEmDobro = (pessoa: PessoaDaPrevia): string =>
  emLista(
    horasJaPagas(pessoa).map(
      ({ deQue, lancadas, tambem }) => `${duracaoEmHoras(lancadas)} de ${deQue} lançadas, e ${tambem}`,
    ),
  )

/** Por elas se divide o salário em cada hora extra: as de um dia, no lugar das da semana, pagam-na cinco vezes. */
function horasDeUmDiaNoContrato(contexto: ContextoDaFolha, func: Funcionario): string {
  // Missing weekly hours become null, which has to pass through ehTempoParcial before anything
  // else is read.
  const horas = func.esocial?.jornada?.qtdHrsSem ?? null
  // The assignment is looked up only for hours low enough to be part-time. A false or empty result
  // here ends in '', so a person without an assignment raises nothing.
  const lotacao = ehTempoParcial(horas) && lotacaoDaFolha(contexto, func)
  return lotacao && saoAsHorasDeUmDia(horas, lotacao) ? `${formatarHorasDecimais(horas)} por semana` : ''
}

/** O que o ponto não diz, ou diz e a conta não paga sozinha. */
export const daJornada: Conferencias = contexto => [
  {
    nivel: 'ressalva',
    chave: 'sem-jornada',
    // Quem trabalha num posto que quem olha não vê tem a escala dele: dar-lhe outra seria lotá-lo duas vezes.
    caso: p => !p.apuracao.apuravel && !foraPorMotivoRegistrado(p) && (!!p.postoId || veOndeTodosTrabalham()),
    oQue: 'sem escala que deixe apurar as faltas',
  },
  {
    nivel: 'ressalva',
    chave: 'horas-de-um-dia',
    // The context is needed to find the assignment, so this check cannot be a plain function of
    // the person like horasEmFolga.
    caso: ({ func }) => horasDeUmDiaNoContrato(contexto, func),
    oQue: 'cujas "Horas por semana", na ficha, parecem as de um dia: se o forem, cada hora extra sai muito acima do que vale',
  },
  {
    nivel: 'ressalva',
    chave: 'batida-faltando',
    corrigeEm: 'espelho',
    // The count of days serves as the condition: 0 is falsy and raises no case.
    caso: p => p.apuracao.diasComBatidaFaltando.length,
    oQue: 'com batida faltando: o turno aberto não paga extra nem noturno',
  },
  {
    nivel: 'ressalva',
    chave: 'meio-intervalo',
    corrigeEm: 'espelho',
    caso: p => p.apuracao.diasDeMeioIntervalo.length,
    oQue: 'com o intervalo batido pela metade: o almoço conta como trabalhado, e pode sair como hora extra',
  },
  {
    nivel: 'ressalva',
    chave: 'dias-antes-do-relogio',
    corrigeEm: 'espelho',
    caso: p => p.apuracao.semBatidasAntesDoRelogio.length,
    oQue: 'com dias de trabalho sem batidas neste sistema: o adicional noturno e as horas extras deles não estão na conta. Importe as batidas do relógio antigo',
  },
  {
    nivel: 'ressalva',
    chave: 'noites-sem-batidas',
    // With no such nights the result is false. With them, it is the text of the night premium
    // already entered, such as "já se lançaram 1h00 de adicional noturno", or true when there is
    // none. Without the "|| true", the '' of jaLancadas would drop exactly the people for whom
    // nothing was entered.
    caso: ({ apuracao, r }) =>
      apuracao.noitesSemBatidas.length > 0 &&
      (jaLancadas(horasDosLancamentos(r.lancamentos).noturno, 'adicional noturno') || true),
    oQue: 'com noites dadas por trabalhadas sem horário: o adicional noturno delas não está na conta. Digite as batidas, ou lance as horas na pessoa',
  },
  {
    nivel: 'ressalva',
    chave: 'falta-com-batidas',
    caso: p => p.apuracao.faltasComBatidas.length,
    oQue: 'com falta lançada num dia que tem batidas',
  },
  {
    nivel: 'ressalva',
    chave: 'folga-trabalhada',
    corrigeEm: 'espelho',
    caso: horasEmFolga,
    oQue: 'com turno em dia de folga ou feriado: a conta só paga o que passa da jornada, e o resto se lança à mão',
  },
  {
    nivel: 'ressalva',
    chave: 'descanso-em-falta',
    corrigeEm: 'espelho',
    caso: horasDeDescansoEmFalta,
    oQue: 'com menos de 11h de descanso entre duas jornadas: o que faltou é devido como hora extra, e se lança à mão',
  },
  {
    nivel: 'ressalva',
    chave: 'horas-em-dobro',
    caso: horasEmDobro,
    oQue: 'com horas lançadas à mão e também no ponto, numa diária ou numa folga trocada: se são as mesmas, cancele o lançamento, ou pagam-se duas vezes',
  },
  {
    nivel: 'ressalva',
    chave: 'ponto-em-dia-zerado',
    caso: p => p.diasComPontoSemSalario.length,
    oQue: 'com ponto num dia de escala zerada que não se paga: se foi trabalho, mude o período',
  },
]
