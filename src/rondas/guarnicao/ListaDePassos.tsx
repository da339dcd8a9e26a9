/*
 * Draws the steps of a mission as numbered buttons and hands the touched one to aoTocar. It keeps
 * no state: the props alone decide which steps are blocked, by two different rules for the chief's
 * steps and for the rest.
 */
import { Check } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import type { PendenciaDaEscolta } from '../escolta/pendencias'
import type { PassoDaMissao } from './passosDaMissao'

interface Props {
  passos: readonly PassoDaMissao[]
  /** O que se lê por baixo do passo do material. */
  apoio: string
  /** O que falta para o último passo do chefe; nulo enquanto não se sabe. */
  faltas: readonly PendenciaDaEscolta[] | null
  /**
   * Blocks only the chief's steps; the others can still be touched meanwhile.
   */
  ocupado: boolean
  aoTocar: (passo: PassoDaMissao) => void
}

/**
 * These steps stay open to touch after they are done, so the material record can be opened again.
 */
const DO_MATERIAL: ReadonlySet<PassoDaMissao['tipo']> = new Set(['cautela', 'devolver'])
const DO_CHEFE: ReadonlySet<PassoDaMissao['tipo']> = new Set(['iniciar', 'encerrar'])

export const ListaDePassos = ({ passos, apoio, faltas, ocupado, aoTocar }: Props) => (
  <ol className="flex flex-col gap-3">
    {passos.map((passo, i) => {
      const { id, tipo, texto, feito } = passo
      const doChefe = DO_CHEFE.has(tipo)
      // For a chief's step, null faltas blocks because the answer is not known yet, one entry
      // blocks, and an empty list frees it unless ocupado is set. Any other step is blocked once
      // done, except those of the material: a finished 'cautela' still responds.
      const parado = doChefe ? ocupado || !faltas || faltas.length > 0 : feito && !DO_MATERIAL.has(tipo)
      return (
        <li key={id}>
          <button
            type="button"
            disabled={parado}
            onClick={() => aoTocar(passo)}
            className={juntarClasses(
              'flex min-h-16 w-full items-center gap-3 rounded-lg border px-4 py-3 text-left',
              feito
                ? 'border-emerald-300 bg-emerald-50 text-emerald-950'
                : doChefe
                  ? 'border-transparent bg-marca-600 text-white disabled:bg-slate-200 disabled:text-slate-600'
                  : 'border-slate-300 bg-white text-slate-900',
            )}
          >
            <span
              className={juntarClasses(
                'grid size-8 shrink-0 place-items-center rounded-full font-semibold tabular-nums',
                feito ? 'bg-emerald-700 text-white' : doChefe ? 'bg-white/25' : 'bg-slate-100 text-slate-700',
              )}
            >
              {feito ? <Check aria-label="Feito" size={18} /> : i + 1}
            </span>
            <span className="min-w-0 flex-1">
              <span className="block font-medium">{texto}</span>
              {DO_MATERIAL.has(tipo) && <span className="block text-sm text-slate-600">{apoio}</span>}
            </span>
          </button>
          {doChefe && !!faltas?.length && (
            <div className="mt-3 rounded-lg border border-amber-200 bg-amber-50 px-4 py-3 text-sm text-amber-950">
              <p className="font-medium">Antes, falta:</p>
              <ul className="mt-1 flex list-disc flex-col gap-1 pl-4">
                {faltas.map(({ chave, texto: falta }) => (
                  <li key={chave}>{falta}</li>
                ))}
              </ul>
            </div>
          )}
        </li>
      )
    })}
  </ol>
)
