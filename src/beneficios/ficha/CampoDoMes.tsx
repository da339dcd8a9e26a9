import type { ReactNode } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'

interface PropsDoMes {
  rotulo: string
  /** O mês, ou o que já se digitou dele. */
  valor: string | null | undefined
  onChange: (valor: string) => void
  hint?: ReactNode
}

function lerMes(texto: string): Mes | string {
  const digitos = texto.replace(/\D/g, '').slice(0, 6)
  const escrito = [digitos.slice(0, 2), digitos.slice(2)].filter(Boolean).join('/')
  const mes = `${digitos.slice(2)}-${digitos.slice(0, 2)}`
  return ehMes(mes) ? mes : escrito
}

/** Mês e ano digitados: o campo de mês do navegador não existe em todos eles. */
export const CampoDoMes = ({ rotulo, valor, onChange, hint }: PropsDoMes) => (
  <CampoForm label={rotulo} hint={hint}>
    <CampoTexto
      value={mesBr(valor) || (valor ?? '')}
      inputMode="numeric"
      autoComplete="off"
      placeholder="mm/aaaa"
      className="tabular-nums"
      onChange={({ target }) => onChange(lerMes(target.value))}
    />
  </CampoForm>
)
