/*
 * Provides the number and colour fields used by the editing panels. The number field keeps the raw
 * text while someone types and reports each readable value at once, so the parent holds the number
 * and the field only the unfinished text. The colour field keeps nothing and just passes on
 * changes.
 */
import { useState } from 'react'
import { CampoForm, comoCampo } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PropsDoControle } from '@/data/ui/formulario/controle'

interface PropsDoNumero {
  valor: number
  aoMudar: (valor: number) => void
  minimo?: number
  passo?: number
  casas?: number
}

/**
 * Rounds, drops trailing zeros and uses a decimal comma: 12.50 becomes "12,5".
 */
const escrito = (valor: number, casas: number) => String(Number(valor.toFixed(casas))).replace('.', ',')

/** Vazio ou ilegível, fica o número que estava. */
function CampoNumero({ valor, aoMudar, minimo, passo = 1, casas = 2, ...resto }: PropsDoNumero & PropsDoControle) {
  // Null means the field shows valor. While typing it holds the text as written, so "12," is not
  // rewritten before the next digit.
  const [digitado, setDigitado] = useState<string | null>(null)
  // Applies the minimum to what is reported, not to the text: with a minimum of 20, typing 5
  // reports 20 while the field shows 5 until it loses focus.
  const mudar = (novo: number) => aoMudar(minimo === undefined ? novo : Math.max(minimo, novo))
  return (
    <CampoTexto
      {...resto}
      inputMode="decimal"
      autoComplete="off"
      className="text-right tabular-nums"
      value={digitado ?? escrito(valor, casas)}
      aoMudar={texto => {
        setDigitado(texto)
        // Number('') would be 0, so blank text is turned into NaN and reports nothing.
        const lido = texto.trim() ? Number(texto.trim().replace(',', '.')) : Number.NaN
        if (Number.isFinite(lido)) mudar(lido)
      }}
      onBlur={() => setDigitado(null)}
      onKeyDown={evento => {
        const sentido = { ArrowUp: 1, ArrowDown: -1 }[evento.key]
        if (!sentido) return
        evento.preventDefault()
        // Drops the typed text so that the field shows the stepped value, which is counted from
        // valor.
        setDigitado(null)
        mudar(valor + sentido * passo)
      }}
    />
  )
}
comoCampo(CampoNumero)

interface PropsDeNumero extends PropsDoNumero {
  rotulo: string
  unidade?: string
}

export const Numero = ({ rotulo, unidade, ...resto }: PropsDeNumero) => (
  <CampoForm label={unidade ? `${rotulo} (${unidade})` : rotulo}>
    <CampoNumero casas={unidade === 'pt' ? 1 : 2} {...resto} />
  </CampoForm>
)

interface PropsDaCor {
  rotulo: string
  valor: string | null
  aoMudar: (cor: string) => void
  /** Sem ela, a cor não se tira. */
  aoTirar?: () => void
  /** O que se lê quando não há cor. */
  semCor?: string
}

/**
 * A colour input cannot be empty, so null shows as white there and semCor beside it tells that no
 * colour is set.
 */
export const Cor = ({ rotulo, valor, aoMudar, aoTirar, semCor = 'nenhuma' }: PropsDaCor) => (
  <CampoForm label={rotulo}>
    <span className="flex items-center gap-2 text-sm">
      <input
        type="color"
        aria-label={rotulo}
        value={valor ?? '#ffffff'}
        onChange={({ target }) => aoMudar(target.value)}
        className="alvo-quadrado shrink-0 cursor-pointer rounded-md border border-slate-300 bg-white p-1"
      />
      <span className="min-w-0 truncate text-slate-700">{valor ?? semCor}</span>
      {valor && aoTirar && (
        <button type="button" onClick={aoTirar} className="alvo rounded-md px-1.5 text-marca-700 hover:bg-marca-50">
          tirar
        </button>
      )}
    </span>
  </CampoForm>
)
