/*
 * Warns when cash being received looks like an open invoice, from the ordinary titles or from
 * events. Both are read for the month of the receipt and searched together.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { useTitulosDoPeriodo } from '../periodo/useTitulosDoPeriodo'
import { procuradorDeFaturaPorReceber } from './contaPorPagar'

interface Props {
  dia: Dia
  valorCentavos: number
  motivo: string
}

/** Só avisa: quem recebeu o dinheiro é que sabe de quem ele é. */
export function AvisoDeFaturaPorReceber(recebimento: Props) {
  // "2025-03-17" gives "2025-03", so moving the day within a month keeps the same `pedido` object
  // and the same search.
  const mes = recebimento.dia.slice(0, 7)
  const pedido = useMemo(() => ({ de: mes, ate: mes, abertos: true, soFaturas: true }), [mes])
  const { faturas } = useTitulosDoPeriodo(pedido)
  const { faturas: dosEventos } = useTitulosDosEventos(pedido)
  const procurar = useMemo(() => procuradorDeFaturaPorReceber([...faturas, ...dosEventos]), [faturas, dosEventos])
  const aviso = procurar(recebimento)
  return aviso && <Aviso papel="status">{aviso}</Aviso>
}
