/*
 * Works out how an event looks after being closed, reopened or cancelled, and the conditions for
 * each step. Nothing is saved here: the functions take the event and the act, and return a new
 * object, leaving the one received unchanged for the caller to compare or record. Cancelling keeps
 * the closing fields in place, and both ways back rely on that: one moves them into the history,
 * the other leaves them on the event.
 */
import type { EncerramentoAnterior, Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

/**
 * A justified exit counts as settled even without a time, which is what allows a night to close
 * when someone left without checking out.
 */
export const semSaida = ({
  saidaEm,
  saidaJustificada,
}: Pick<PresencaDeEvento, 'saidaEm' | 'saidaJustificada'>): boolean => !saidaEm && !saidaJustificada

/**
 * Being in a remittance weighs as much as being paid, because the money may already be on its way.
 */
export const saiuOuVaiParaOBanco = ({ pagamento }: Pick<PresencaDeEvento, 'pagamento'>): boolean =>
  pagamento === 'pago' || pagamento === 'em_remessa'

interface Ato {
  /** Quem age. */
  por: string
  /**
   * The instant of the act as text, stored as it comes.
   */
  em: string
  motivo: string
}

/** O que uma noite encerrada, ou cancelada, não deixa fazer. */
export const NOITE_CANCELADA = 'Este evento está CANCELADO. Reative-o antes, se a noite aconteceu.'

/**
 * Each field holds the text of its error, or false when it passes. The justification is asked for
 * only when exits are open: with `abertas` at 0 it may be blank.
 */
export const errosDoEncerramento = (
  evento: Pick<Evento, 'status' | 'encerradoEm'>,
  abertas: number,
  { motivo, justificativa }: { motivo: string; justificativa: string },
) => ({
  status:
    (evento.status === 'Cancelado' && NOITE_CANCELADA) || (!!evento.encerradoEm && 'Este evento já está encerrado.'),
  motivo: !motivo.trim() && 'Escreva o motivo do encerramento — fica registrado no evento.',
  justificativa: abertas > 0 && !justificativa.trim() && 'Justifique as saídas não registradas para encerrar.',
})

/**
 * The count of open exits is kept in both modes, but their ids only for a closing by the central
 * office. Reopening uses those ids to clear justifications, so an automatic closing leaves it none
 * to clear.
 */
export const encerrar = (
  evento: Evento,
  abertas: readonly PresencaDeEvento[],
  { por, em, motivo }: Ato,
  como: 'central' | 'automatico' = 'central',
): Evento => ({
  ...evento,
  status: 'Encerrado',
  encerradoEm: em,
  encerradoPor: como,
  encerradoPorNome: por,
  encerradoMotivo: motivo.trim(),
  encerradoSemCheckout: abertas.length,
  saidasJustificadasNoEncerramento: como === 'central' ? abertas.map(p => p.id) : [],
})

/** Por que esta noite não volta atrás; vazio quando volta. */
export function impedimentoDeReativar({ assinaturaLocal, assinaturaEmpresa, faturamentoAuto }: Evento): string {
  // Either signature is enough, and it comes before the invoice, so an event with both is told
  // about the signed term.
  if (assinaturaLocal || assinaturaEmpresa)
    return 'Este evento tem o TERMO ASSINADO — reabrir criaria dois registros da mesma noite. Se for mesmo necessário, abra um pedido no suporte (botão "Ajuda").'
  return faturamentoAuto?.gerada ? 'Este evento já tem FATURA gerada — cancele a fatura antes de reabrir.' : ''
}

/** A noite de volta, com a história do encerramento que se desfez. Uma cancelada volta pelo mesmo caminho. */
export function reativar(evento: Evento, { por, em, motivo }: Ato): Evento {
  // Taken out by destructuring so that they are absent from the reopened event, not merely null.
  // Tests such as `!evento.encerradoEm` then see an open night.
  const { encerradoEm, encerradoPor, encerradoPorNome, encerradoMotivo, ...resto } = evento
  const { encerradoSemCheckout, saidasJustificadasNoEncerramento, ...semEncerramento } = resto
  const { canceladoEm, canceladoPorNome, canceladoMotivo, ...aberto } = semEncerramento
  // A night closed and then cancelled keeps the closing in the main fields and the cancellation
  // under `cancelado`. One only cancelled has no closing, so the cancellation's date, name and
  // reason fill the main fields and `cancelado` is left out.
  const anterior: EncerramentoAnterior = {
    encerradoEm: encerradoEm ?? canceladoEm ?? null,
    encerradoPor: encerradoPor ?? null,
    encerradoPorNome: encerradoPorNome ?? canceladoPorNome ?? null,
    encerradoMotivo: encerradoMotivo ?? canceladoMotivo ?? null,
    ...(encerradoEm &&
      canceladoEm && {
        cancelado: { em: canceladoEm, porNome: canceladoPorNome ?? null, motivo: canceladoMotivo ?? null },
      }),
    reabertoEm: em,
    reabertoPorNome: por,
    reabertoMotivo: motivo.trim(),
  }
  // Goes back to "Confirmado" whatever the status was before closing or cancelling. The history
  // grows at the end, and starts empty on the first reopening.
  return {
    ...aberto,
    status: 'Confirmado',
    historicoEncerramentos: [...(evento.historicoEncerramentos ?? []), anterior],
  }
}

/**
 * Cancelada por engano depois de a casa a assinar, ou de se faturar, volta como estava: aberta, teria dois registros; por
 * voltar, ninguém receberia.
 */
export function voltarComoEstava(evento: Evento, { por, em, motivo }: Ato): Evento {
  // Only the cancellation is removed. The closing fields and the list of justified exits stay in
  // `resto`, so the event keeps the closing it had.
  const { canceladoEm, canceladoPorNome, canceladoMotivo, ...resto } = evento
  const anterior: EncerramentoAnterior = {
    encerradoEm: canceladoEm ?? null,
    encerradoPor: null,
    encerradoPorNome: canceladoPorNome ?? null,
    encerradoMotivo: canceladoMotivo ?? null,
    reabertoEm: em,
    reabertoPorNome: por,
    reabertoMotivo: motivo.trim(),
  }
  return {
    ...resto,
    status: 'Encerrado',
    historicoEncerramentos: [...(evento.historicoEncerramentos ?? []), anterior],
  }
}

export const cancelar = (evento: Evento, { por, em, motivo }: Ato): Evento => ({
  ...evento,
  status: 'Cancelado',
  canceladoEm: em,
  canceladoPorNome: por,
  canceladoMotivo: motivo.trim(),
})

/** Se a última saída que faltava já encerra a noite: não antes da hora em que ela acaba. */
export const encerraSozinha = (
  evento: Pick<Evento, 'status' | 'encerradoEm'>,
  presencas: readonly PresencaDeEvento[],
  fim: number | null,
  agora: number,
): boolean =>
  !evento.encerradoEm &&
  evento.status !== 'Cancelado' &&
  presencas.length > 0 &&
  !presencas.some(semSaida) &&
  (fim === null || agora >= fim)
