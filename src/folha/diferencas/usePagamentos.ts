/*
 * Loads the payments of a month and returns them only while they answer the current key, made of
 * the month and the attempt number. A new key hides the former answer at once, with no reset of
 * state.
 */
import { useEffect, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { lerNaPagina } from '@/data/leituras/umaVez'
import type { Pagamentos } from '../calculo/outrosPagamentos'
import type { CabecalhoDaFolha } from '../folhaFechada'
import { lerPagamentos } from './lerPagamentos'

type Lidos = { chave: string; pagamentos?: Pagamentos; erro?: unknown }

/** O que já foi pago no mês; `tentativa` muda para ler de novo. Sem o mês, nada se lê. */
export function usePagamentos(
  mes: Mes | null,
  fechadas: readonly CabecalhoDaFolha[],
  tentativa = 0,
): Omit<Lidos, 'chave'> {
  const chave = `${mes}/${tentativa}`
  const [lidos, setLidos] = useState<Lidos | null>(null)
  useEffect(() => {
    if (!mes) return
    let aindaQuer = true
    lerPagamentos(lerNaPagina, mes, fechadas).then(
      pagamentos => aindaQuer && setLidos({ chave, pagamentos }),
      erro => aindaQuer && setLidos({ chave, erro }),
    )
    return () => {
      aindaQuer = false
    }
  }, [mes, fechadas, chave])
  // When only fechadas changes the key stays the same, so the former answer remains in view until
  // the new read ends.
  return lidos?.chave === chave ? lidos : {}
}
