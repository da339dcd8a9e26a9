import { faixaDaNota } from './checklistMotor'

interface Props {
  pct: number | null
  reprovado: boolean
  meta?: number | null
  /** Em pixels. */
  tamanho?: number
}

export function AnelDaNota({ pct, reprovado, meta = null, tamanho = 72 }: Props) {
  const { cor, nome } = faixaDaNota({ pct, reprovado }, meta)
  const traco = Math.max(6, tamanho * 0.1)
  const raio = tamanho / 2 - traco / 2 - 1
  const volta = 2 * Math.PI * raio
  const cheio = (Math.min(100, Math.max(0, pct ?? 0)) / 100) * volta
  const circulo = { cx: tamanho / 2, cy: tamanho / 2, r: raio, fill: 'none', strokeWidth: traco }
  return (
    <svg
      role="img"
      aria-label={pct === null ? 'Sem nota' : `${pct}% em ordem — ${nome}`}
      width={tamanho}
      height={tamanho}
      viewBox={`0 0 ${tamanho} ${tamanho}`}
      className="shrink-0"
    >
      <circle {...circulo} stroke="#e2e8f0" />
      {pct !== null && (
        <circle
          {...circulo}
          stroke={cor}
          strokeLinecap="round"
          strokeDasharray={`${cheio} ${volta}`}
          transform={`rotate(-90 ${tamanho / 2} ${tamanho / 2})`}
        />
      )}
      <text
        x="50%"
        y={tamanho / 2 + tamanho * 0.09}
        textAnchor="middle"
        fill={cor}
        fontSize={tamanho * 0.26}
        fontWeight={600}
      >
        {pct === null ? '—' : `${pct}%`}
      </text>
    </svg>
  )
}
