/**
 * Draws a percentage as an SVG ring: a grey circle, a coloured arc over it that starts at the top,
 * and the number in the middle. All measures derive from `tamanho`. Null shows a dash and zero
 * shows 0%, both without an arc.
 */
interface Props {
  /** De 0 a 100; nulo quando ainda não há o que medir. */
  pct: number | null
  cor: string
  /** O que um leitor de tela diz. */
  nome: string
  /** Em pixels. */
  tamanho: number
  /** Uma palavra por baixo do número. */
  apoio?: string | false
}

export function AnelDePercentual({ pct, cor, nome, tamanho, apoio }: Props) {
  const traco = Math.max(6, tamanho * 0.1)
  // The stroke straddles the radius, so half of it is subtracted, plus one pixel of slack: size
  // 100 gives stroke 10 and radius 44.
  const raio = tamanho / 2 - traco / 2 - 1
  const volta = 2 * Math.PI * raio
  // Length of the dash: 25% of a 276.5 turn is about 69. Only the arc is clamped; 120 fills the
  // ring but still reads 120%.
  const cheio = (Math.min(100, Math.max(0, pct ?? 0)) / 100) * volta
  const circulo = { cx: tamanho / 2, cy: tamanho / 2, r: raio, fill: 'none', strokeWidth: traco }
  const meio = { x: '50%', textAnchor: 'middle', fill: cor } as const
  return (
    <svg
      role="img"
      aria-label={nome}
      width={tamanho}
      height={tamanho}
      viewBox={`0 0 ${tamanho} ${tamanho}`}
      className="shrink-0"
    >
      <circle {...circulo} stroke="#e2e8f0" />
      {!!pct && (
        <circle
          {...circulo}
          stroke={cor}
          strokeLinecap="round"
          strokeDasharray={`${cheio} ${volta}`}
          transform={`rotate(-90 ${tamanho / 2} ${tamanho / 2})`}
        />
      )}
      <text {...meio} y={tamanho * (apoio ? 0.54 : 0.59)} fontSize={tamanho * 0.26} fontWeight={600}>
        {pct === null ? '—' : `${pct}%`}
      </text>
      {apoio && (
        <text {...meio} y={tamanho * 0.7} fontSize={Math.max(10, tamanho * 0.13)}>
          {apoio}
        </text>
      )}
    </svg>
  )
}
