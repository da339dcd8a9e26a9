/*
 * Checks the day and the reason given for a payment made outside the bank file, returning for each
 * field false or the message to show.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { PresencaDeEvento } from '../tiposDaNoite'

interface PagoPorFora {
  dia: Dia
  motivo: string
  presencas: readonly Pick<PresencaDeEvento, 'data'>[]
}

/** O dinheiro saiu entre a última destas noites e hoje. */
export function errosDoPagoPorFora({ dia, motivo, presencas }: PagoPorFora, hoje: Dia) {
  // ISO dates sort as plain text; without presences the result is '' and no day counts as too
  // early.
  const ultima =
    presencas
      .map(({ data }) => data)
      .sort()
      .at(-1) ?? ''
  return {
    dia:
      (!dia && 'Diga em que dia o dinheiro saiu.') ||
      (dia > hoje && 'Esse dia ainda não chegou.') ||
      (dia < ultima && `Há uma diária da noite de ${diaBr(ultima)}: o pagamento não pode ser de antes dela.`),
    motivo: motivo.trim().length < 5 && 'Escreva como se pagou (ex.: Pix pelo celular) — fica gravado na diária.',
  }
}
