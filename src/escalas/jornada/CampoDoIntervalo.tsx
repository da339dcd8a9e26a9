/*
 * Edits the break of a schedule in minutes, keeping "not declared" (null) apart from "no break"
 * (0). The value belongs to the parent: typing, the shortcuts, the clear button and the offer of
 * the measured lunch all report through the same callback. On each render the value is laid over
 * the schedule, and from that come the daily load, the notice of a break that falls short, and the
 * explanation shown when the break is presumed.
 */
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { AlmocoTipico } from '@/ponto/frequencia/almoco'
import type { Jornada } from '../tipos'
import { Atalho } from './Atalho'
import {
  cargaDaEscala,
  INTERVALOS_SUGERIDOS,
  intervaloDeclarado,
  intervaloPresumido,
  textoDaCarga,
  textoDoIntervaloEmFalta,
} from './escala'

/**
 * Bounds both the number input and the typed text; the shortcuts and the measured lunch go to the
 * parent without this limit.
 */
const INTERVALO_MAXIMO = 240

interface PropsDoCampo {
  /** Nulo: não declarado. */
  valor: number | null | undefined
  aoMudar: (minutos: number | null) => void
  /**
   * Left out when there is no single schedule to show; the load then falls back to the default
   * eight hours.
   */
  escala?: Jornada
  /** O almoço medido nas batidas da pessoa. */
  praticado?: AlmocoTipico | null
  /** O que dizer no lugar da carga, quando não há uma só para mostrar. */
  semPrevia?: string
}

/**
 * Blank, negative or unreadable text becomes null, not zero. The rest is rounded and capped:
 * "12.5" gives 13 and "300" gives 240.
 */
function lerMinutos(digitado: string): number | null {
  const minutos = intervaloDeclarado(digitado)
  return minutos === null ? null : Math.min(INTERVALO_MAXIMO, Math.round(minutos))
}

/**
 * The default turns undefined into null, so the comparisons with null below cover both ways of not
 * declaring.
 */
export function CampoDoIntervalo({ valor = null, aoMudar, escala, praticado, semPrevia }: PropsDoCampo) {
  // The edited value goes last so that it replaces the break stored in the schedule; otherwise the
  // preview would ignore what was just typed.
  const declarada = { ...escala, intervaloMin: valor }
  const carga = cargaDaEscala(declarada)
  const emFalta = textoDoIntervaloEmFalta(declarada)
  // With a replacement text there is no load on screen, so neither the amber colour nor the
  // explanation of the presumed break applies.
  const presumido = !semPrevia && intervaloPresumido(carga)
  return (
    <div className="flex min-w-0 flex-col gap-2 text-xs leading-4 text-slate-600">
      <div className="flex flex-wrap items-end gap-2">
        <CampoForm label="Intervalo (minutos)" className="w-40">
          <CampoTexto
            type="number"
            min={0}
            max={INTERVALO_MAXIMO}
            step={1}
            placeholder="não declarado"
            value={valor ?? ''}
            aoMudar={texto => aoMudar(lerMinutos(texto))}
          />
        </CampoForm>
        {INTERVALOS_SUGERIDOS.map(minutos => (
          <Atalho key={minutos} marcado={minutos === valor} onClick={() => aoMudar(minutos)}>
            {minutos ? `${minutos} min` : 'sem intervalo'}
          </Atalho>
        ))}
        {valor !== null && <Atalho onClick={() => aoMudar(null)}>limpar</Atalho>}
      </div>
      {emFalta && <Dito className="text-amber-800">{emFalta}</Dito>}
      {praticado?.confiavel && praticado.medianaMin !== valor && (
        <p className="flex flex-wrap items-center gap-2">
          <span>
            Nas batidas desta pessoa, o almoço tem sido de <b>{praticado.medianaMin} minutos</b> (
            {praticado.diasComAlmoco} dias medidos).
          </span>
          <Atalho onClick={() => aoMudar(praticado.medianaMin)}>usar {praticado.medianaMin} min</Atalho>
        </p>
      )}
      <p className={presumido ? 'text-amber-800' : undefined}>{semPrevia || textoDaCarga(carga)}</p>
      {presumido && (
        <details>
          <summary className="cursor-pointer font-medium text-slate-700">Por que declarar o intervalo?</summary>
          <p className="mt-1">
            <b>As horas trabalhadas já descontam o almoço que a pessoa bateu</b> — isso não muda. Este campo é a outra
            metade da conta: quanto ela <b>deve</b> trabalhar por dia, que é o que decide o banco de horas e a hora
            extra. Sem ele, o sistema presume o mínimo da lei, que pode não ser o combinado neste posto.
          </p>
        </details>
      )}
    </div>
  )
}
