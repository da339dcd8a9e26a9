/*
 * Draws billing and profit per month as two smooth lines in a hand-made SVG. Each value becomes a
 * point through `xDe` and `yDe`, the points are joined by `curva`, and the same points then place
 * the circles and the billing labels. Both lines share one scale, so their heights can be compared
 * directly. With a single month there is no line, only centred dots and text.
 */
import { dinheiroCurto, type MesDaSerie } from './bi'

const ALTURA = 190
const MARGEM = { lado: 30, alto: 26, pe: 42 }
const LARGURA_DO_MES = 90
/**
 * The y of the zero line: 190 - 42 = 148. SVG y grows downwards, so higher values get smaller
 * numbers, and the month labels sit below this line.
 */
const FUNDO = ALTURA - MARGEM.pe

interface Ponto {
  x: number
  y: number
}

/** Cada trecho sai e chega na horizontal. */
const curva = (pontos: readonly Ponto[]): string =>
  pontos
    .map(({ x, y }, i) => {
      const antes = pontos[i - 1]
      // The first point has no predecessor and only moves the pen.
      if (!antes) return `M${x} ${y}`
      // Both control points share the middle x, each at the height of its own end, which makes the
      // curve flat where it meets a point. From (30, 148) to (126, 87) it writes `C78 148 78 87
      // 126 87`.
      const meio = (antes.x + x) / 2
      return `C${meio} ${antes.y} ${meio} ${y} ${x} ${y}`
    })
    .join('')

export function GraficoDosMeses({ meses }: { meses: readonly MesDaSerie[] }) {
  // Three months would need 270 and get the minimum of 300; six take 540, and the wrapper scrolls
  // if the screen is narrower.
  const largura = Math.max(300, LARGURA_DO_MES * meses.length)
  // The floor of 1 avoids dividing by zero when no month has a positive value.
  const teto = Math.max(1, ...meses.flatMap(({ receita, margem }) => [receita, margem]))
  const util = largura - 2 * MARGEM.lado
  // A lone month goes to the centre, which also avoids dividing by zero. With six months the
  // usable width is 480, so the points are 96 apart, from 30 to 510.
  const xDe = (i: number) => (meses.length > 1 ? MARGEM.lado + (util * i) / (meses.length - 1) : largura / 2)
  // A loss is drawn on the zero line, while its label still shows the real figure. With a ceiling
  // of 1000, 500 gives 148 - 0.5 × 122 = 87, and 1000 gives 26, leaving room above for the label.
  const yDe = (valor: number) => FUNDO - (Math.max(0, valor) / teto) * (FUNDO - MARGEM.alto)
  // The order of the two keys decides which list is which; the cast tells the type checker that
  // there are exactly two.
  const [receitas, lucros] = (['receita', 'margem'] as const).map(qual =>
    meses.map((mes, i) => ({ x: xDe(i), y: yDe(mes[qual]) })),
  ) as [Ponto[], Ponto[]]
  // Labels at the ends grow inwards, since centred text there could run past the edge of the
  // drawing.
  const ancora = (i: number) => {
    if (meses.length < 2) return 'middle'
    return i === 0 ? 'start' : i === meses.length - 1 ? 'end' : 'middle'
  }
  return (
    <div className="overflow-x-auto">
      <svg
        role="img"
        aria-label="faturamento e lucro por mês"
        width={largura}
        height={ALTURA}
        className="max-w-none text-[10px]"
      >
        {[1 / 3, 2 / 3, 1].map(parte => (
          <line
            key={parte}
            x1={MARGEM.lado}
            x2={largura - MARGEM.lado}
            y1={yDe(teto * parte)}
            y2={yDe(teto * parte)}
            className="stroke-slate-100"
          />
        ))}
        <line x1={MARGEM.lado} x2={largura - MARGEM.lado} y1={FUNDO} y2={FUNDO} className="stroke-slate-300" />
        {meses.length > 1 && (
          <>
            <path
              d={`${curva(receitas)}L${receitas.at(-1)!.x} ${FUNDO}L${receitas[0]!.x} ${FUNDO}Z`}
              className="fill-marca-500/10"
            />
            <path d={curva(receitas)} className="fill-none stroke-marca-600 stroke-2" />
            <path d={curva(lucros)} className="fill-none stroke-emerald-600 stroke-2" />
          </>
        )}
        {meses.map(({ mes, rotulo, eventos, receita, margem }, i) => (
          <g key={mes} textAnchor={ancora(i)} className="fill-slate-600">
            <circle cx={receitas[i]!.x} cy={receitas[i]!.y} r={3.5} className="fill-marca-600" />
            <circle cx={lucros[i]!.x} cy={lucros[i]!.y} r={3} className="fill-emerald-600" />
            {eventos > 0 && (
              <text x={receitas[i]!.x} y={receitas[i]!.y - 8} className="font-semibold">
                {dinheiroCurto(receita)}
              </text>
            )}
            <text x={xDe(i)} y={FUNDO + 16}>
              {eventos ? `lucro ${dinheiroCurto(margem)}` : 'sem evento'}
            </text>
            <text x={xDe(i)} y={FUNDO + 32} className="font-semibold">
              {rotulo.toUpperCase()}
              {eventos > 0 && ` · ${eventos}ev`}
            </text>
          </g>
        ))}
      </svg>
    </div>
  )
}
