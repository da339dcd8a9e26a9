/*
 * Shows a contrast ratio computed elsewhere as a small pill: green with a check when it reaches
 * the minimum, amber with a warning below it.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'

interface Props {
  rotulo: string
  valor: number
  minimo: number
}

export function SeloDeContraste({ rotulo, valor, minimo }: Props) {
  const bom = valor >= minimo
  const Icone = bom ? Check : TriangleAlert
  // Rounded for display only: 4.46 against a minimum of 4.5 reads 4,5:1 and still warns.
  const razao = valor.toFixed(1)
  return (
    <span
      title={`Contraste ${razao}:1 — o mínimo para ler bem é ${minimo}:1`}
      className={juntarClasses(
        'inline-flex items-center gap-1 rounded-full px-2 py-0.5 text-xs leading-4 font-medium tabular-nums',
        bom ? 'bg-emerald-50 text-emerald-800' : 'bg-amber-50 text-amber-900',
      )}
    >
      <Icone aria-hidden size={13} />
      {rotulo} {valor === 0 ? '—' : `${razao.replace('.', ',')}:1`}
    </span>
  )
}
