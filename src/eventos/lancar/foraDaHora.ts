/*
 * Decides what may be done to an event's team according to the clock: before, during or after the
 * night. The moment is worked out first, then the verdict weighs event status, role and
 * justification, and an accepted verdict carries the mark that marcaDaInclusao turns into a stored
 * record. The same night arithmetic places a typed HH:MM on the event's day or on the following
 * early morning, which is how entry and exit times become instants.
 */
import { somarDias } from '@/data/calendario/dias'
import { justificativaValida, MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { fimPrevistoDoEvento, horaDaApresentacao, instanteDaHora } from '../noite/horasDaNoite'
import type { Evento, InclusaoForaDaHora, MomentoDaNoite } from '../tipos'

type Noite = Pick<Evento, 'data' | 'horaChegada' | 'horaInicio' | 'horaFim'>

/** De uma noite sem horas marcadas. */
const INICIO_SEM_HORA = '18:00'

/**
 * Both ends count as 'durante': agora equal to the start or to the end is still inside the night.
 * An unknown start gives 'antes', and an unknown end means the night never turns into 'depois'.
 */
export function momentoDaNoite(evento: Noite, agora: number): MomentoDaNoite {
  const inicio = instanteDaHora(evento.data, horaDaApresentacao(evento) || INICIO_SEM_HORA)
  const fim = fimPrevistoDoEvento(evento)
  if (inicio === null || agora < inicio) return 'antes'
  return fim !== null && agora > fim ? 'depois' : 'durante'
}

/** Uma hora dita de uma noite: das duas em que pode cair, a mais perto do meio dela. */
export function instanteDaNoite(evento: Noite, hora: string): number | null {
  const noDia = instanteDaHora(evento.data, hora)
  if (noDia === null) return null
  // The hour already parsed for the event's day, which is why the null check is not repeated for
  // the next day.
  const amanha = instanteDaHora(somarDias(evento.data, 1), hora)!
  const inicio = instanteDaHora(evento.data, horaDaApresentacao(evento) || INICIO_SEM_HORA)!
  // For a night from 18:00 to 02:00 the middle is 22:00. "01:00" lies 21 hours from it on the
  // event's day and 3 hours on the next, so the next day wins; "17:00" is 5 hours away on the same
  // day and stays there. With no known end the middle is the start itself, and a tie goes to the
  // event's day.
  const meio = (inicio + (fimPrevistoDoEvento(evento) ?? inicio)) / 2
  return Math.abs(noDia - meio) <= Math.abs(amanha - meio) ? noDia : amanha
}

/** Quem pode mexer numa noite que já começou. */
export const mudaNoiteComecada = (quem: Ator): boolean =>
  temPapel(quem, 'Admin', 'Operacional') && atorPode(quem, 'editar')

export interface VeredictoForaDaHora {
  momento: MomentoDaNoite
  exigeJustificativa: boolean
  pode: boolean
  impedimento: null | 'evento-cancelado' | 'sem-permissao' | 'sem-justificativa'
  marca: null | { momento: Exclude<MomentoDaNoite, 'antes'>; justificativa: string }
  frase: string
}

export const PEDE_O_MOTIVO = `Diga por que a pessoa está entrando agora, com pelo menos ${MINIMO_DA_JUSTIFICATIVA} letras: o motivo vai para o relatório da noite.`

/** Se dá para pôr alguém na equipe agora, e com que marca. */
export function veredictoDeInclusaoForaDaHora({
  evento,
  agora,
  quem,
  justificativa,
}: {
  evento: Noite & Pick<Evento, 'status'>
  agora: number
  quem: Ator
  justificativa: string
}): VeredictoForaDaHora {
  const momento = momentoDaNoite(evento, agora)
  // Starts as a refusal with no mark; each return below overrides just what differs.
  const base = { momento, exigeJustificativa: momento !== 'antes', pode: false, impedimento: null, marca: null }
  // Comes before the clock test, so a cancelled event refuses even when its night has not begun.
  if (evento.status === 'Cancelado')
    return {
      ...base,
      impedimento: 'evento-cancelado',
      frase:
        'Este evento está CANCELADO — ele já saiu de todas as contas. Se a noite aconteceu, reabra o evento antes de incluir alguém.',
    }
  if (momento === 'antes')
    return { ...base, pode: true, frase: 'O evento ainda não começou — inclusão normal, sem justificativa.' }
  // Role is judged before the text, so someone without permission is not asked for a reason that
  // would not help.
  if (!mudaNoiteComecada(quem))
    return {
      ...base,
      impedimento: 'sem-permissao',
      frase: 'Depois que a noite começa, só a operação e a administração mudam a equipe. Peça a uma delas.',
    }
  if (!justificativaValida(justificativa))
    return {
      ...base,
      impedimento: 'sem-justificativa',
      frase: `${momento === 'durante' ? 'A noite já começou.' : 'Esta noite já acabou.'} ${PEDE_O_MOTIVO}`,
    }
  return {
    ...base,
    pode: true,
    marca: { momento, justificativa: justificativa.trim() },
    frase: `Vai entrar com a marca de inclusão ${momento === 'durante' ? 'DURANTE a' : 'DEPOIS da'} noite, com o seu nome e o motivo.`,
  }
}

/** O que fica escrito em quem entra depois de a noite começar. */
export const marcaDaInclusao = (
  { marca }: VeredictoForaDaHora,
  { nome, uid }: Ator,
  em: string,
): InclusaoForaDaHora | undefined =>
  marca ? { momento: marca.momento, por: nome, porId: uid, em, motivo: marca.justificativa } : undefined

export type HorariosDoLancamento = { entradaEm: string; saidaEm: string | null } | { erro: string }

/**
 * The exit is optional: empty or null leaves saidaEm null. In an 18:00 to 02:00 night, entry 20:00
 * and exit 01:00 become a five-hour stretch across midnight.
 */
export function horariosDoLancamento(evento: Noite, entrada: string, saida?: string | null): HorariosDoLancamento {
  const entradaMs = instanteDaNoite(evento, entrada)
  if (entradaMs === null) return { erro: 'Informe a hora de entrada (HH:MM).' }
  const entradaEm = new Date(entradaMs).toISOString()
  if (!saida) return { entradaEm, saidaEm: null }
  const saidaMs = instanteDaNoite(evento, saida)
  if (saidaMs === null) return { erro: 'A hora de saída não é válida (HH:MM).' }
  // Equal times are refused too, so a finished entry has a positive length.
  if (saidaMs <= entradaMs)
    return {
      erro: 'A saída ficou ANTES da entrada. Confira os horários — hora depois da meia-noite conta como madrugada seguinte.',
    }
  return { entradaEm, saidaEm: new Date(saidaMs).toISOString() }
}
