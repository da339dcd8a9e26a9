import type { PontoNoDesenho } from './tipos'

/** Um caminho SVG e a caixa que ocupa: `[x0, y0, x1, y1]`. */
export interface Contorno {
  d: string
  caixa: readonly [number, number, number, number]
}

const n = (valor: number): string => String(Math.round(valor * 10) / 10 + 0)

function caixaDe(pontos: readonly PontoNoDesenho[]): Contorno['caixa'] {
  const xs = pontos.map(([x]) => x)
  const ys = pontos.map(([, y]) => y)
  return [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)]
}

/** Com menos de três pontos não há área, e o contorno sai vazio. */
export const poligono = (pontos: readonly PontoNoDesenho[]): Contorno =>
  pontos.length < 3
    ? { d: '', caixa: [0, 0, 0, 0] }
    : { d: `M${pontos.map(([x, y]) => `${n(x)} ${n(y)}`).join('L')}Z`, caixa: caixaDe(pontos) }

export function retangulo([xa, ya]: PontoNoDesenho, [xb, yb]: PontoNoDesenho, quina = 0): Contorno {
  const caixa = caixaDe([
    [xa, ya],
    [xb, yb],
  ])
  const [x0, y0, x1, y1] = caixa
  const r = Math.min(quina, (x1 - x0) / 2, (y1 - y0) / 2)
  const canto = (x: number, y: number) => `A${n(r)} ${n(r)} 0 0 1 ${n(x)} ${n(y)}`
  const d =
    `M${n(x0 + r)} ${n(y0)}H${n(x1 - r)}${canto(x1, y0 + r)}V${n(y1 - r)}${canto(x1 - r, y1)}` +
    `H${n(x0 + r)}${canto(x0, y1 - r)}V${n(y0 + r)}${canto(x0 + r, y0)}Z`
  return { d, caixa }
}

export const circulo = ([cx, cy]: PontoNoDesenho, raio: number, lados: number): Contorno =>
  poligono(
    Array.from({ length: lados }, (_, i) => {
      const angulo = (2 * Math.PI * i) / lados
      return [cx + raio * Math.sin(angulo), cy - raio * Math.cos(angulo)]
    }),
  )

export const traco = ([xa, ya]: PontoNoDesenho, [xb, yb]: PontoNoDesenho): string =>
  `M${n(xa)} ${n(ya)}L${n(xb)} ${n(yb)}`

const AMOSTRAS = 60

/**
 * A região entre duas curvas, de um x do carro a outro, já no desenho; onde elas se cruzam não há nada. `lugar` leva um
 * ponto do carro ao desenho.
 */
export function entreCurvas(
  [de, ate]: readonly [number, number],
  cima: (x: number) => number,
  baixo: (x: number) => number,
  lugar: (x: number, valor: number) => PontoNoDesenho,
): Contorno {
  const xs = Array.from({ length: AMOSTRAS + 1 }, (_, i) => de + ((ate - de) * i) / AMOSTRAS)
  const dentro = ate > de ? xs.filter(x => cima(x) > baixo(x)) : []
  return poligono([...dentro.map(x => lugar(x, cima(x))), ...dentro.reverse().map(x => lugar(x, baixo(x)))])
}
