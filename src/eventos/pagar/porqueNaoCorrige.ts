/*
 * Gives the refusal sentence for a diária that is paid or sits in a remessa, judged by its payment
 * state alone.
 */
import type { PresencaDeEvento } from '../tiposDaNoite'

/** Vazio, a diária ainda se corrige. */
export function porqueNaoCorrige({ pagamento }: Pick<PresencaDeEvento, 'pagamento'>): string {
  if (pagamento === 'pago') return 'Esta diária já foi paga: o valor dela não muda mais.'
  return pagamento === 'em_remessa' ? 'Esta diária está numa remessa: tire-a de lá antes de corrigir.' : ''
}
