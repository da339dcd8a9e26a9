/*
 * Draws groups of vertical bars, one bar per series, on a shared value axis. The container is
 * measured first, and the SVG appears once its width is above zero. That width gives the axis
 * area, then the slot of each group, then the choice of labels. Bars and grid receive the same
 * area, which keeps them on one scale. Without formatarY, values are formatted as centavos.
 */
import { formatarCentavos, formatarCentavosCurto } from '../../texto/dinheiro'
import { type Area, alturaDoValor, areaDoGrafico, Grade, Legenda, SemDados } from './eixos'
import { CORPO_DO_EIXO, faixaDosValores, LARGURA_SEM_MEDIDA, larguraDoTexto, noIntervalo } from './medidas'
import { PALETA_FINANCEIRA } from './paleta'
import { useLarguraDoConteiner } from './useLarguraDoConteiner'

/**
 * Values are matched to the series by position. A missing one is drawn as 0; one beyond the last
 * series gets no bar but still enters the range calculation.
 */
export interface GrupoDeBarras {
  rotulo: string
  /** Um valor para cada série. */
  valores: readonly number[]
}

export interface SerieDeBarras {
  nome: string
  cor?: string
}

interface PropsDoGrafico {
  grupos: readonly GrupoDeBarras[]
  series: readonly SerieDeBarras[]
  altura?: number
  formatarY?: (valor: number) => string
  descricao?: string
}

/**
 * Pixels reserved above and below the plot: with the default height, 190 - 14 - 22 leaves 154.
 */
const TOPO = 14
const BASE = 22
const FOLGA = 0.14
const ESPACO_DO_ROTULO = 44
const CORPO_DO_VALOR = 9.5

/** Quais grupos levam rótulo: o último sempre, e os outros onde sobra espaço até ele. */
export function gruposComRotulo(quantos: number, vaga: number): number[] {
  // With 12 groups in slots of 20 pixels, the step is ceil(44 / 20) = 3, so 0, 3, 6 and 9 are
  // candidates. Group 9 is just 40 pixels from the last one and drops out, which leaves 0, 3, 6
  // and 11.
  const pulo = Math.max(1, Math.ceil(ESPACO_DO_ROTULO / vaga))
  return Array.from({ length: quantos }, (_, i) => i).filter(
    i => i === quantos - 1 || (i % pulo === 0 && (quantos - 1 - i) * vaga >= ESPACO_DO_ROTULO),
  )
}

export function GraficoDeBarras({ grupos, series, altura = 190, formatarY, descricao }: PropsDoGrafico) {
  // The hook has to run before the early return, because React needs the same hooks on each render
  // even when the list goes from empty to filled.
  const [caixa, medida] = useLarguraDoConteiner()
  if (grupos.length === 0) return <SemDados>Sem dados no período.</SemDados>

  const noEixo = formatarY ?? formatarCentavosCurto
  // The fallback gives the arithmetic below a usable width before the first measurement; the SVG
  // itself waits for the real one.
  const largura = medida || LARGURA_SEM_MEDIDA
  const faixa = faixaDosValores(
    grupos.flatMap(grupo => grupo.valores),
    FOLGA,
  )
  const area = areaDoGrafico(largura, TOPO, altura - TOPO - BASE, faixa, noEixo)
  // Twelve pixels stay free on the right. A width of 600 with a margin of 48 gives 12 groups 540 /
  // 12 = 45 pixels each.
  const vaga = (largura - area.margem - 12) / grupos.length
  const rotulados = new Set(gruposComRotulo(grupos.length, vaga))
  const nome = descricao ?? `${series.map(serie => serie.nome).join(' × ')} em ${grupos.length} períodos`

  return (
    <div className="flex min-w-0 flex-col gap-2">
      <div ref={caixa} style={{ height: altura }}>
        {medida > 0 && (
          <svg role="img" aria-label={nome} width={largura} height={altura} className="block overflow-visible">
            <Grade area={area} formatar={noEixo} />
            {grupos.map((grupo, i) => (
              <g key={i}>
                <BarrasDoGrupo
                  grupo={grupo}
                  series={series}
                  area={area}
                  inicio={area.margem + i * vaga}
                  vaga={vaga}
                  comValores={grupos.length <= 14}
                  // Com um eixo que não é de dinheiro, a dica também não pode ser.
                  naDica={formatarY ?? formatarCentavos}
                  naBarra={noEixo}
                />
                {rotulados.has(i) && (
                  <RotuloDoGrupo
                    inicio={area.margem + i * vaga}
                    vaga={vaga}
                    aDireita={i === grupos.length - 1 && vaga < ESPACO_DO_ROTULO}
                    y={altura - 6}
                  >
                    {grupo.rotulo}
                  </RotuloDoGrupo>
                )}
              </g>
            ))}
          </svg>
        )}
      </div>
      <Legenda itens={series.map(({ nome, cor = PALETA_FINANCEIRA.neutro }) => ({ nome, cor }))} />
    </div>
  )
}

interface PropsDoRotulo {
  inicio: number
  vaga: number
  aDireita: boolean
  y: number
  children: string
}

/**
 * In a narrow last slot the text ends at the slot's right edge and grows to the left, so a long
 * label does not spill past the chart.
 */
const RotuloDoGrupo = ({ inicio, vaga, aDireita, y, children }: PropsDoRotulo) => (
  <text
    x={inicio + (aDireita ? vaga : vaga / 2)}
    y={y}
    textAnchor={aDireita ? 'end' : 'middle'}
    fontSize={CORPO_DO_EIXO}
    className="fill-slate-600"
  >
    {children}
  </text>
)

interface PropsDasBarras {
  grupo: GrupoDeBarras
  series: readonly SerieDeBarras[]
  area: Area
  inicio: number
  vaga: number
  comValores: boolean
  naDica: (valor: number) => string
  naBarra: (valor: number) => string
}

function BarrasDoGrupo({ grupo, series, area, inicio, vaga, comValores, naDica, naBarra }: PropsDasBarras) {
  // The bars share 72% of the slot, each held between 2 and 34 pixels. A slot of 45 with two
  // series gives bars of 16.2, and the 12.6 pixels left over are split between both sides of the
  // group.
  const barra = noIntervalo((vaga * 0.72) / series.length, 2, 34)
  const primeira = inicio + (vaga - barra * series.length) / 2
  const zero = alturaDoValor(area, 0)
  return series.map(({ nome, cor = PALETA_FINANCEIRA.neutro }, i) => {
    const valor = grupo.valores[i] ?? 0
    const ponta = alturaDoValor(area, valor)
    // A small non-zero value keeps at least 1.5 pixels so that it can still be seen, while zero
    // has no height at all.
    const tamanho = valor === 0 ? 0 : Math.max(1.5, Math.abs(ponta - zero))
    const x = primeira + i * barra
    const texto = naBarra(valor)
    // The text may overhang its bar by 6 pixels in total, so a bar of 24 accepts up to 30. Bars
    // under 22 pixels get no text, however short it is.
    const cabe = comValores && valor !== 0 && barra >= 22 && larguraDoTexto(texto, CORPO_DO_VALOR) <= barra + 6
    return (
      <g key={i} className="hover:opacity-80">
        <rect
          x={x + 1}
          y={valor < 0 ? zero : zero - tamanho}
          width={Math.max(1, barra - 2)}
          height={tamanho}
          rx={Math.min(3, tamanho / 2)}
          fill={cor}
        >
          <title>{`${grupo.rotulo} · ${nome}: ${naDica(valor)}`}</title>
        </rect>
        {cabe && (
          <text
            x={x + barra / 2}
            y={valor < 0 ? zero + tamanho + 11 : zero - tamanho - 4}
            textAnchor="middle"
            fontSize={CORPO_DO_VALOR}
            className={valor < 0 ? 'fill-red-700' : 'fill-slate-700'}
          >
            {texto}
          </text>
        )}
      </g>
    )
  })
}
