/*
 * Draws grouped vertical bars as SVG, with one bar per series in each group, under a legend that
 * carries each series' total. The highest value sets the scale; if none is above zero, a no-data
 * message takes the chart's place. The measured container width goes to medidasDoGrafico, which
 * returns the positions and sizes used to draw the axis, bars and labels.
 */
import { Legenda, SemDados } from '@/data/ui/graficos/moldura'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { medidasDoGrafico } from './medidasDoGrafico'

interface Props {
  /**
   * valores follows the order of series: valores[1] belongs to series[1]. titulo is the React key,
   * so it must be unique among the groups.
   */
  grupos: readonly { rotulo: string; titulo: string; valores: readonly number[] }[]
  series: readonly { nome: string; cor: string }[]
  formatar: (valor: number) => string
  altura?: number
}

/**
 * undefined, NaN and infinities count as 0, so a group with fewer values than series still draws
 * and one bad number cannot spoil the scale or the sums.
 */
const finito = (valor: number | undefined): number => (Number.isFinite(valor) ? valor! : 0)
const RAIO = 2

export function GraficoDeBarrasAgrupadas({ grupos, series, formatar, altura = 190 }: Props) {
  // Until a width above 0 is measured only the div of fixed height is drawn, which gives the ref
  // an element to measure.
  const [caixa, largura] = useLarguraDoConteiner()
  // The leading 0 keeps an empty list from giving -Infinity.
  const topo = Math.max(0, ...grupos.flatMap(({ valores }) => valores.map(finito)))
  if (!topo) return <SemDados>Sem movimentos no período.</SemDados>

  // With a topo of 1,000 the marks are 0, 500 and 1,000; their formatted text also decides how
  // wide the axis must be.
  const marcas = [0, topo / 2, topo]
  const total = (serie: number) => formatar(grupos.reduce((soma, { valores }) => soma + finito(valores[serie]), 0))
  const medidas = medidasDoGrafico({
    largura,
    altura,
    grupos: grupos.length,
    series: series.length,
    topo,
    marcas: marcas.map(formatar),
  })
  // The SVG is exposed as a single image, so this text is what gives a screen reader the totals.
  const descricao = series.map(({ nome }, i) => `${nome}: ${total(i)}`).join('; ')
  return (
    <div className="flex min-w-0 flex-col gap-2">
      <Legenda
        itens={series.map(({ nome, cor }, i) => ({
          cor,
          nome: (
            <>
              {nome} <b className="tabular-nums">{total(i)}</b>
            </>
          ),
        }))}
      />
      <div ref={caixa} style={{ height: altura }}>
        {largura > 0 && (
          <svg role="img" aria-label={descricao} width={largura} height={altura} className="block text-[11px]">
            {marcas.map(valor => (
              <g key={valor}>
                <line
                  x1={medidas.eixo}
                  x2={medidas.direita}
                  y1={medidas.yDe(valor)}
                  y2={medidas.yDe(valor)}
                  strokeDasharray={valor ? '3 3' : undefined}
                  className="stroke-slate-200"
                />
                <text
                  x={medidas.eixo - 6}
                  y={medidas.yDe(valor)}
                  dominantBaseline="middle"
                  textAnchor="end"
                  className="fill-slate-600"
                >
                  {formatar(valor)}
                </text>
              </g>
            ))}
            {grupos.map((grupo, i) => (
              <g key={grupo.titulo}>
                {series.map(({ nome, cor }, serie) => {
                  const valor = finito(grupo.valores[serie])
                  return (
                    <rect key={nome} {...medidas.barraDe(i, serie, valor)} rx={RAIO} fill={cor}>
                      <title>{`${grupo.titulo} — ${nome}: ${formatar(valor)}`}</title>
                    </rect>
                  )
                })}
                {i % medidas.passo === 0 && (
                  <text x={medidas.centroDoGrupo(i)} y={altura - 6} textAnchor="middle" className="fill-slate-600">
                    {grupo.rotulo}
                  </text>
                )}
              </g>
            ))}
          </svg>
        )}
      </div>
    </div>
  )
}
