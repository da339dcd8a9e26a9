/** Nas unidades da tela fotografada (`base`), e não nos pixels da imagem. */
export interface MarcaNaFoto {
  x: number
  y: number
  w: number
  h: number
}

/** Uma foto do índice: "/aulas/<pasta>/telas/telas.v1.json". */
export interface RetratoDaTela {
  arquivo: string
  largura: number
  altura: number
  /** A largura da tela quando a foto foi tirada; sem ela, a de um celular. */
  base?: number
  tamanho?: 'desktop'
  /** Onde se clica. */
  botao?: MarcaNaFoto
  /** Para onde se olha; só vale sem `botao`. */
  realce?: MarcaNaFoto
}

export type IndiceDeRetratos = Readonly<Record<string, RetratoDaTela>>

const LARGURA_DO_CELULAR = 390

const baseDe = ({ base = 0 }: RetratoDaTela) => (base > 0 ? base : LARGURA_DO_CELULAR)

export const ehDeComputador = (retrato: RetratoDaTela): boolean =>
  retrato.tamanho === 'desktop' || baseDe(retrato) > LARGURA_DO_CELULAR

/** De que lado da moldura fica a etiqueta; a seta dela aponta para a moldura. */
export type LadoDaEtiqueta = 'esquerda' | 'acima' | 'abaixo'

interface Lugar {
  left?: string
  right?: string
  top?: string
  bottom?: string
  width?: string
  height?: string
}

const FOLGA_DA_MOLDURA = 3
const FOLGA_DA_ETIQUETA = 4
const MEIO_MAXIMO = 120
/** Onde, num celular, já cabe a etiqueta à esquerda da marca. */
const CABE_A_ESQUERDA = 70
const ALTURA_NO_CELULAR = 80
const ALTURA_NO_COMPUTADOR = 85
const LARGURA_DO_TABLET = 760

function ladoDaEtiqueta(retrato: RetratoDaTela, { x, y, h }: MarcaNaFoto, d: number, p: number): LadoDaEtiqueta {
  if (x > (CABE_A_ESQUERDA * d) / LARGURA_DO_CELULAR) return 'esquerda'
  const precisa = ehDeComputador(retrato) ? (ALTURA_NO_COMPUTADOR * d) / LARGURA_DO_TABLET : ALTURA_NO_CELULAR
  const faltaEmbaixo = y + h + FOLGA_DA_ETIQUETA + precisa > p
  return faltaEmbaixo && y - FOLGA_DA_ETIQUETA - precisa >= 0 ? 'acima' : 'abaixo'
}

/** A moldura e a etiqueta por cima da foto, em porcentagens dela. */
export function marcaSobreAFoto(retrato: RetratoDaTela) {
  const marca = retrato.botao ?? retrato.realce
  if (!marca) return null
  const d = baseDe(retrato)
  const p = (retrato.altura * d) / retrato.largura
  const deLado = (valor: number) => `${(valor / d) * 100}%`
  const deAlto = (valor: number) => `${(valor / p) * 100}%`
  const { x, y, w, h } = marca
  const lado = ladoDaEtiqueta(retrato, marca, d, p)
  const meio = deLado(x + Math.min(w, MEIO_MAXIMO) / 2)
  const lugares: Record<LadoDaEtiqueta, Lugar> = {
    esquerda: { right: deLado(d - x + FOLGA_DA_ETIQUETA), top: deAlto(y + h / 2) },
    acima: { left: meio, bottom: deAlto(p - y + FOLGA_DA_ETIQUETA) },
    abaixo: { left: meio, top: deAlto(y + h + FOLGA_DA_ETIQUETA) },
  }
  const moldura: Lugar = {
    left: deLado(x - FOLGA_DA_MOLDURA),
    top: deAlto(y - FOLGA_DA_MOLDURA),
    width: deLado(w + 2 * FOLGA_DA_MOLDURA),
    height: deAlto(h + 2 * FOLGA_DA_MOLDURA),
  }
  return { moldura, lado, etiqueta: lugares[lado], texto: retrato.botao ? 'Clique aqui' : 'Olhe aqui' }
}
