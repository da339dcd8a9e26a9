/*
 * Holds the shared pieces of the profile form: the props of its sections, a percentage field and a
 * collapsible block. The field keeps the raw text while the user types and reports a bounded
 * number on every keystroke.
 */
import { type ReactNode, useState } from 'react'
import { comVirgula } from '@/data/texto/numeros'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { PerfilBeneficio } from '../../tipos'
import type { MudancaDoPerfil } from '../valoresDoPerfil'

export interface PropsDoPerfil {
  perfil: PerfilBeneficio
  mudar: (mudanca: MudancaDoPerfil) => void
}

/**
 * Accepts a decimal comma and the typographic minus sign: "12,5" gives 12.5. Unreadable text gives
 * NaN, which the caller must handle.
 */
export const numeroDigitado = (texto: string): number => Number(texto.trim().replace(',', '.').replace('−', '-'))

interface PropsDoPercentual {
  rotulo: string
  valor: number
  aoMudar: (pct: number) => void
}

export function CampoDoPercentual({ rotulo, valor, aoMudar }: PropsDoPercentual) {
  // Null means nobody is typing and valor is shown. Without the raw text, "12," would turn back
  // into "12" before the decimals could be typed.
  const [digitado, setDigitado] = useState<string | null>(null)
  return (
    <CampoForm label="Percentual (%)">
      <CampoTexto
        aria-label={rotulo}
        inputMode="decimal"
        className="text-right tabular-nums"
        value={digitado ?? comVirgula(valor)}
        onBlur={() => setDigitado(null)}
        onChange={({ target }) => {
          setDigitado(target.value)
          // Unreadable text counts as 0, and the result stays between 0 and 100: "150" reports
          // 100.
          aoMudar(Math.min(100, Math.max(0, numeroDigitado(target.value) || 0)))
        }}
      />
    </CampoForm>
  )
}

interface PropsDaDobra {
  titulo: string
  resumo: string
  children: ReactNode
}

export const Dobra = ({ titulo, resumo, children }: PropsDaDobra) => (
  <details className="rounded-lg border border-slate-200">
    <summary className="cursor-pointer px-3 py-2 text-sm font-medium text-slate-900">
      {titulo}
      <span className="block text-xs font-normal text-slate-600">{resumo}</span>
    </summary>
    <div className="flex flex-col gap-3 border-t border-slate-200 p-3">{children}</div>
  </details>
)
