/** O lugar de cada coisa no gráfico de barras agrupadas, em pixels. */
const MENOR_EIXO = 36
/**
 * Estimated width of a character: the text 1.000 takes 5 × 6.2 = 31 pixels, and with the slack of
 * 10 the axis is 41 wide.
 */
const LARGURA_DA_LETRA = 6.2
const FOLGA_DO_EIXO = 10
const MARGEM_DIREITA = 4
const MENOR_DISTANCIA_DOS_ROTULOS = 46
const PARTE_DAS_BARRAS = 0.72
const MENOR_BARRA = 6
const MAIOR_BARRA = 22
const MENOR_ALTURA = 3
const ALTO = 8
const PE = 22

/** Só a cada tantos grupos se escreve o rótulo: eles não se encostam. */
export const passoDosRotulos = (larguraDoGrupo: number): number =>
  Math.max(1, Math.ceil(MENOR_DISTANCIA_DOS_ROTULOS / larguraDoGrupo))

interface ParaMedir {
  largura: number
  altura: number
  grupos: number
  series: number
  topo: number
  /** Os textos do eixo dos valores. */
  marcas: readonly string[]
}

export function medidasDoGrafico({ largura, altura, grupos, series, topo, marcas }: ParaMedir) {
  const maiorMarca = Math.max(0, ...marcas.map(({ length }) => length))
  const eixo = Math.max(MENOR_EIXO, Math.ceil(maiorMarca * LARGURA_DA_LETRA) + FOLGA_DO_EIXO)
  // A container narrower than the axis gives 0, not a negative width; passo is then Infinity and
  // only the first group gets a label.
  const area = Math.max(0, largura - eixo - MARGEM_DIREITA)
  const larguraDoGrupo = area / Math.max(1, grupos)
  // With 4 groups in 195 pixels each has 48.75, and two series get 17.55 apiece, inside the limits
  // of 6 and 22.
  const barra = Math.min(MAIOR_BARRA, Math.max(MENOR_BARRA, (larguraDoGrupo * PARTE_DAS_BARRAS) / series))
  const alturaUtil = altura - ALTO - PE
  // A value above zero has at least 3 pixels so it can be seen: 1 in 1,000 would be 0.16 of the
  // 160 available.
  const alturaDe = (valor: number) => (valor > 0 ? Math.max(MENOR_ALTURA, (valor / topo) * alturaUtil) : 0)
  return {
    eixo,
    direita: eixo + area,
    base: altura - PE,
    passo: passoDosRotulos(larguraDoGrupo),
    centroDoGrupo: (grupo: number) => eixo + (grupo + 0.5) * larguraDoGrupo,
    yDe: (valor: number) => altura - PE - (valor / topo) * alturaUtil,
    // The series sit side by side, centred on the group, and each bar is one pixel narrower than
    // its slot to leave a gap.
    barraDe(grupo: number, serie: number, valor: number) {
      const alta = alturaDe(valor)
      return {
        x: eixo + (grupo + 0.5) * larguraDoGrupo - (barra * series) / 2 + serie * barra,
        y: altura - PE - alta,
        width: Math.max(1, barra - 1),
        height: alta,
      }
    },
  }
}
