/*
 * Lists the events one person worked, latest date first, with place, role, entry and exit times
 * and the state of the payment. The daily rate appears only for viewers allowed to see values.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import type { PresencaDeEvento } from '../tiposDaNoite'

/**
 * Being a Record over SituacaoDoPagamento, it stops compiling if a new situation is added without
 * a tone.
 */
const TOM: Record<SituacaoDoPagamento, Tom> = { pago: 'ok', em_remessa: 'info', retido: 'grave', pendente: 'neutro' }

interface Props {
  presencas: readonly PresencaDeEvento[]
  veValores: boolean
}

export const PresencasDoPrestador = ({ presencas, veValores }: Props) => (
  <ul className="max-h-80 divide-y divide-slate-100 overflow-y-auto">
    {presencas
      .toSorted((a, b) => (a.data < b.data ? 1 : -1))
      .map(p => {
        // Derived from the attendance itself and used twice: as the key into TOM and as the badge
        // text, where only em_remessa is reworded, to "no banco". An attendance without saidaEm
        // shows "(sem saída)" in place of the exit time.
        const situacao = situacaoDoPagamentoDaPresenca(p)
        return (
          <li key={p.id} className="flex items-center gap-3 py-1.5">
            <span className="min-w-0 flex-1">
              <span className="block font-medium text-slate-900">
                {p.localNome} {p.foraDaEscala && <Selo tom="atencao">extra</Selo>}
              </span>
              <span className="block text-slate-600 tabular-nums">
                {diaBr(p.data)} · {p.funcao} · {horaDoInstante(p.entradaEm)}
                {p.saidaEm ? `–${horaDoInstante(p.saidaEm)}` : ' (sem saída)'}
              </span>
            </span>
            <Selo tom={TOM[situacao]}>{situacao === 'em_remessa' ? 'no banco' : situacao}</Selo>
            {veValores && <span className="tabular-nums">{dinheiro(p.diariaCentavos)}</span>}
          </li>
        )
      })}
  </ul>
)
