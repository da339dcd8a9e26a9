/*
 * Draws the days of a time sheet as a list, one row per day, with the day's situation, its clock
 * marks and its hours. It keeps no state: days are shown in the order received, and what can be
 * done about each is left to the caller through `acao`.
 */
import type { ReactNode } from 'react'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { BlocoDaData } from '../moldura/blocos/listas'
import { semanaCurta } from '../moldura/datasEmPalavras'
import type { DiaDoPonto } from './pontoDoMes'

interface Props {
  dias: readonly DiaDoPonto[]
  /** O que se pode fazer sobre um dia. */
  acao?: (dia: DiaDoPonto) => ReactNode
}

/**
 * Without `acao`, or when it returns null for a day, the row simply ends after the hours.
 */
export const ListaDeDias = ({ dias, acao }: Props) => (
  <ul className="divide-y divide-slate-200 rounded-xl border border-slate-200 bg-white shadow-xs">
    {dias.map(dia => {
      // `trabalhadoMin` is compared with null because zero minutes is a real result and must still
      // be shown; an empty `previsto` just drops out of the line.
      const { situacao, pedeAtencao, feriado, marcas, previsto, trabalhadoMin } = dia
      return (
        <li key={dia.dia} className="flex gap-3 px-4 py-3">
          <BlocoDaData numero={Number(dia.dia.slice(8))} texto={semanaCurta(dia.dia)} />
          <div className="min-w-0 flex-1">
            <p className={pedeAtencao ? 'font-semibold text-slate-900' : 'text-slate-900'}>
              {[situacao, feriado].filter(Boolean).join(' · ')}
            </p>
            <p className="flex flex-wrap gap-x-3 text-sm text-slate-700 tabular-nums">
              {marcas.length
                ? marcas.map(({ tipo, hora }, i) => (
                    <span key={i}>
                      {tipo || 'Batida'} {hora}
                    </span>
                  ))
                : 'Sem batida'}
            </p>
            {(previsto || trabalhadoMin !== null) && (
              <p className="text-sm text-slate-600">
                {[
                  previsto && `Previsto ${previsto}`,
                  trabalhadoMin !== null && `trabalhou ${duracaoEmHoras(trabalhadoMin)}`,
                ]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            )}
            {acao?.(dia)}
          </div>
        </li>
      )
    })}
  </ul>
)
