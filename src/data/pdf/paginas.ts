import { comoMapa } from '@nuvem/comum/valores'
import type { MarcaDagua, Numeracao } from '../papel/desenho'
import { ehCorDaMarca } from '../ui/cor'

const PAGINA_A4_PT = { largura: 595.28, altura: 841.89 }
/** A largura do A4 a 96 pontos por polegada. */
export const LARGURA_DE_RENDER = 794

/** Uma página do PDF: em pontos, como ele a escreve, e em pixels, como o papel é montado na tela. */
export interface FolhaDoPdf {
  pt: { largura: number; altura: number }
  px: { largura: number; altura: number }
}

/** A folha de quem escreve o tamanho dela em milímetros; as margens são em pixels. */
export interface FolhaPropria extends FolhaDoPdf {
  margem: { alto: number; lado: number }
}

const folhaDoPdf = (pt: FolhaDoPdf['pt'], largura: number): FolhaDoPdf => ({
  pt,
  px: { largura, altura: (largura * pt.altura) / pt.largura },
})
const { largura: lado, altura: comprimento } = PAGINA_A4_PT
export const EM_PE = folhaDoPdf(PAGINA_A4_PT, LARGURA_DE_RENDER)
export const DEITADA = folhaDoPdf({ largura: comprimento, altura: lado }, Math.round(EM_PE.px.altura))

const PX_POR_MM = 96 / 25.4
const PT_POR_MM = 72 / 25.4
const REGRA_DA_PAGINA = /@page\s*\{([^{}]*)/
const TAMANHO = /\bsize\s*:\s*([\d.]+)mm\s+([\d.]+)mm/
const MARGEM = /\bmargin\s*:\s*([\d.]+)(?:mm)?(?:\s+([\d.]+)(?:mm)?)?/

export function lerFolhaPropria(html: string): FolhaPropria | null {
  const regra = REGRA_DA_PAGINA.exec(html)?.[1] ?? ''
  const [, largura, altura] = (TAMANHO.exec(regra) ?? []).map(Number)
  if (!largura || !altura) return null
  const [, alto = '0', lado = alto] = MARGEM.exec(regra) ?? []
  const medidas = (porMm: number) => ({ largura: largura * porMm, altura: altura * porMm })
  return {
    pt: medidas(PT_POR_MM),
    px: medidas(PX_POR_MM),
    margem: {
      alto: Math.min(Number(alto), altura / 4) * PX_POR_MM,
      lado: Math.min(Number(lado), largura / 4) * PX_POR_MM,
    },
  }
}

/** O que uma página mostra do papel montado, em pixels. */
export interface Corte {
  topo: number
  altura: number
}

/** Onde o papel manda começar outra página; o vão entre uma e outra não sai em nenhuma. */
export interface QuebraDoPapel {
  acaba: number
  recomeca: number
}

interface MedidasDoCorte {
  /** Quanto cabe numa página. */
  pagina: number
  fim: number
  quebras: readonly QuebraDoPapel[]
  /** O que não se parte entre duas. */
  inteiros: readonly { topo: number; baixo: number }[]
}

export function cortarEmPaginas({ pagina, fim, quebras, inteiros }: MedidasDoCorte): Corte[] {
  const cortes: Corte[] = []
  const candidatos = inteiros.filter(({ topo, baixo }) => baixo - topo <= pagina)
  // Um ou dois pixels de sobra são arredondamento, não mais uma página.
  for (let topo = 0; topo < fim - 2 || !cortes.length; ) {
    const quebra = quebras.find(({ acaba, recomeca }) => Math.min(acaba, recomeca) > topo + 1)
    let ate = Math.min(topo + pagina, quebra?.acaba ?? fim)
    for (let partido = true; partido; ) {
      const cortado = candidatos.find(c => c.topo > topo + 1 && c.topo < ate - 0.5 && c.baixo > ate + 0.5)
      partido = cortado !== undefined
      if (cortado) ate = cortado.topo
    }
    cortes.push({ topo, altura: ate - topo })
    topo = quebra && ate >= quebra.acaba - 2 ? quebra.recomeca : ate
  }
  return cortes
}

export interface MarcasDoPapel {
  agua: Omit<MarcaDagua, 'ativo'> | null
  numeracao: Pick<Numeracao, 'posicao' | 'formato'> | null
}

const POSICOES = ['esquerda', 'centro', 'direita']
const FORMATOS = ['pagina-x-de-y', 'x-de-y', 'pagina-x']

const entre = (valor: unknown, minimo: number, maximo: number, padrao: number): number =>
  Math.min(Math.max(Number(valor) || padrao, minimo), maximo)

export function lerMarcasDoPapel(json: string | null | undefined): MarcasDoPapel {
  let lido: unknown
  try {
    lido = JSON.parse(json ?? '')
  } catch {
    return { agua: null, numeracao: null }
  }
  const agua = comoMapa(comoMapa(lido).agua)
  const numeracao = comoMapa(comoMapa(lido).numeracao)
  const { posicao, formato } = numeracao as MarcasDoPapel['numeracao'] & object
  return {
    agua:
      typeof agua.texto === 'string' && ehCorDaMarca(agua.cor)
        ? {
            texto: agua.texto.slice(0, 40),
            cor: agua.cor,
            opacidade: entre(agua.opacidade, 1, 40, 8),
            angulo: entre(agua.angulo, -90, 90, 0),
            tamanho: entre(agua.tamanho, 20, 160, 80),
          }
        : null,
    numeracao: POSICOES.includes(posicao) && FORMATOS.includes(formato) ? { posicao, formato } : null,
  }
}

/** Quanto falta do alto da caixa até a quebra de página que passa por ela; zero quando nenhuma passa. */
export function sobraNaQuebra(topo: number, altura: number, pagina: number): number {
  if (![topo, altura, pagina].every(Number.isFinite) || altura <= 0 || altura >= pagina) return 0
  const n = Math.floor(topo / pagina)
  // Meio pixel de folga: a caixa que termina na quebra não passa dela.
  return Math.floor((topo + altura - 0.5) / pagina) === n ? 0 : Math.ceil((n + 1) * pagina - topo)
}

/** Em pixels, a partir do alto do papel. */
export interface MedidaDoLugar {
  marca: string
  topo: number
  esquerda: number
  largura: number
  altura: number
}

/** `x`, `y`, `w` e `h` são frações da página. */
export interface LugarDeAssinatura {
  marca: string
  pagina: number
  x: number
  y: number
  w: number
  h: number
}

const fracao = (parte: number, todo: number): number => Math.round((parte / todo) * 10_000) / 10_000

export function lugaresNaPagina(
  medidas: readonly MedidaDoLugar[],
  W: number,
  P = (W * PAGINA_A4_PT.altura) / PAGINA_A4_PT.largura,
): LugarDeAssinatura[] {
  return medidas.flatMap(({ marca, topo, esquerda, largura, altura }) => {
    const nome = marca.trim()
    if (!nome || ![topo, esquerda, largura, altura].every(Number.isFinite)) return []
    if (largura <= 0 || altura <= 0 || topo < 0) return []
    const k = Math.floor((topo + altura / 2) / P)
    const alto = Math.max(0, topo - k * P)
    const baixo = Math.min(P, topo + altura - k * P)
    const inicio = Math.max(0, esquerda)
    const fim = Math.min(W, esquerda + largura)
    if (baixo <= alto || fim <= inicio) return []
    return [
      {
        marca: nome,
        pagina: k + 1,
        x: fracao(inicio, W),
        y: fracao(alto, P),
        w: fracao(fim - inicio, W),
        h: fracao(baixo - alto, P),
      },
    ]
  })
}
