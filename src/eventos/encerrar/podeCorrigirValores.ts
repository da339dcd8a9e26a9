/*
 * Decides from two fields of an event whether its amounts may still change, and gives the text to
 * show when they may not. The signature is tested first, so a night both signed and invoiced gets
 * the signature text.
 */
import type { Evento } from '../tipos'

/** Se ainda se pode mexer no dinheiro de uma noite. */
export function podeCorrigirValores({
  assinaturaLocal,
  faturamentoAuto,
}: Pick<Evento, 'assinaturaLocal' | 'faturamentoAuto'>): {
  pode: boolean
  motivo: string
} {
  if (assinaturaLocal)
    return {
      pode: false,
      motivo:
        'O termo já foi ASSINADO pela casa com os valores atuais. Corrigir agora faria o papel que está na mão do cliente divergir do sistema. Anule a assinatura (com motivo), corrija e colha de novo — nesta ordem.',
    }
  if (faturamentoAuto?.gerada)
    return {
      pode: false,
      motivo: `A fatura ${faturamentoAuto.numero ?? ''} já foi emitida para este evento. Cancele a fatura antes de corrigir, senão a cobrança e o evento passam a contar noites diferentes.`,
    }
  return { pode: true, motivo: '' }
}
