/*
 * Draws the lists of a period panel: by weekday, by hour, by person and by night. The data comes
 * ready from painelDoPeriodo and keeps its order; these components just filter, scale and format.
 * Where money appears, veValores decides whether it is rendered.
 */
import { diaBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import type { painelDoPeriodo } from './bi'
import { nomeDaNoite } from './eventoAoVivo'

/**
 * Taken from the function's return type, so a field renamed there fails the type check here. The
 * import is type-only and adds no runtime dependency on that module.
 */
type Painel = ReturnType<typeof painelDoPeriodo>

/**
 * Weekdays without events are dropped, so the list can be shorter than a week, or empty.
 */
export const PorDiaDaSemana = ({ semana, veValores }: Pick<Painel, 'semana'> & { veValores: boolean }) => (
  <ul className="flex flex-col gap-1 text-sm tabular-nums">
    {semana
      .filter(dia => dia.eventos > 0)
      .map(({ rotulo, eventos: quantos, diarias, mediaPorEvento }) => (
        <li key={rotulo} className="flex justify-between gap-3">
          <span>{rotulo}</span>
          <span>
            {quantos} evento(s) · {diarias} diária(s)
            {veValores && ` · média de ${dinheiro(mediaPorEvento)}`}
          </span>
        </li>
      ))}
  </ul>
)

export function PorHora({ horas }: Pick<Painel, 'horas'>) {
  const movimentadas = horas.filter(({ entradas, saidas }) => entradas || saidas)
  // The two bars of a row sit side by side, so each gets at most half the width. With a maximum of
  // 10, a row of 10 in and 4 out takes 50% and 20%. The floor of 1 covers a period without
  // movement, where the list comes out empty.
  const maiorHora = Math.max(1, ...movimentadas.flatMap(({ entradas, saidas }) => [entradas, saidas]))
  return (
    <ul className="flex flex-col gap-1 text-xs tabular-nums">
      {movimentadas.map(({ hora, rotulo, entradas, saidas }) => (
        <li key={hora} className="grid grid-cols-[2rem_1fr_5.5rem] items-center gap-2">
          <span>{rotulo}</span>
          <span className="flex h-3 gap-px">
            <span className="rounded-xs bg-emerald-500" style={{ width: `${(entradas / maiorHora) * 50}%` }} />
            <span className="rounded-xs bg-marca-500" style={{ width: `${(saidas / maiorHora) * 50}%` }} />
          </span>
          <span>
            {entradas} ▲ {saidas} ▼
          </span>
        </li>
      ))}
    </ul>
  )
}

/**
 * Absences are printed even at zero, while covering for someone else appears when it happened at
 * least once. Hiding values removes the earnings but keeps the reliability.
 */
export const QuemMaisTrabalhou = ({ pessoas, veValores }: Pick<Painel, 'pessoas'> & { veValores: boolean }) => (
  <ol className="divide-y divide-slate-100 text-sm">
    {pessoas.map(({ prestadorId, nome, diarias, ganho, faltas, confiabilidade, cobriuFalta }) => (
      <li key={prestadorId} className="flex justify-between gap-3 py-1.5">
        <span className="min-w-0">
          {nome}
          <span className="block text-xs text-slate-600">
            {faltas} falta(s){cobriuFalta > 0 && ` · cobriu ${cobriuFalta}`}
          </span>
        </span>
        <span className="text-right tabular-nums">
          {diarias} diária(s)
          <span className="block text-xs text-slate-600">
            {veValores && `${dinheiro(ganho)} · `}vem {Math.round(confiabilidade)}%
          </span>
        </span>
      </li>
    ))}
  </ol>
)

/**
 * A night that has not happened yet carries the "prevista" mark, so its margin is read as a
 * forecast. Here absences appear only above zero.
 */
export const NoitesDoPeriodo = ({ noites, veValores }: Pick<Painel, 'noites'> & { veValores: boolean }) => (
  <ul className="divide-y divide-slate-100 text-sm">
    {noites.map(({ evento, pessoas: quantas, faltas, jaAconteceu, margem, margemPct }) => (
      <li key={evento.id} className="flex justify-between gap-3 py-1.5">
        <span className="min-w-0">
          {diaBr(evento.data)} · {nomeDaNoite(evento)} {!jaAconteceu && <Selo tom="info">prevista</Selo>}
        </span>
        <span className="text-right tabular-nums">
          {quantas} pessoa(s){faltas > 0 && `, ${faltas} falta(s)`}
          {veValores && (
            <span className="block text-xs text-slate-600">
              {dinheiro(margem)} ({Math.round(margemPct)}%)
            </span>
          )}
        </span>
      </li>
    ))}
  </ul>
)
