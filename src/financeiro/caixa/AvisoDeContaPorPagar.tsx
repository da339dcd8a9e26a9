/*
 * Warns when a cash payment being typed looks like a bill already open, an event's daily pay due
 * that day or a recurring bill not yet entered. The three lists feed one search, and the component
 * shows nothing when it finds no match.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useDiariasPorPagar } from '@/eventos/livros/useDiariasPorPagar'
import { useDespesasEmAberto } from '../pagar/useDespesas'
import { useContasQueAindaSeLancam } from '../recorrentes/useContasFixas'
import { procuradorDeContaPorPagar } from './contaPorPagar'

interface Props {
  caixaId: string
  dia: Dia
  valorCentavos: number
  motivo: string
  categoriaId: string
}

/** Só avisa: quem está com o dinheiro é que sabe o que pagou. */
export function AvisoDeContaPorPagar({ caixaId, ...pagamento }: Props) {
  const { dia } = pagamento
  const { despesas } = useDespesasEmAberto()
  // The memo keeps the same period object while the day doesn't change, instead of handing the
  // hook a new one on each render.
  const { despesas: diarias } = useDiariasPorPagar(useMemo(() => ({ de: dia, ate: dia }), [dia]))
  const porLancar = useContasQueAindaSeLancam(dia)
  // Rebuilt only when the lists or the cash box change; typing an amount or a reason just runs the
  // search again.
  const procurar = useMemo(
    () =>
      procuradorDeContaPorPagar({
        despesas: [...despesas, ...diarias],
        porLancar: porLancar ?? [],
        contaId: caixaId,
      }),
    [despesas, diarias, porLancar, caixaId],
  )
  const aviso = procurar(pagamento)
  return aviso && <Aviso papel="status">{aviso}</Aviso>
}
