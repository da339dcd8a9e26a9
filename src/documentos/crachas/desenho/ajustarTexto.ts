import { pilhaDaFonte } from '@/data/fontes/fontesDoEstudio'
import { FONTE_DO_SISTEMA } from '../modelo/normalizarModelo'

export interface Trecho {
  texto: string
  tamanho: number
  peso: number
}

export interface PedidoDeAjuste {
  rotulo?: Trecho | null
  valor: Trecho
  fonte: string
  espacamento: number
  largura: number
  altura: number
}

export interface TextoAjustado {
  escala: number
  linhas: readonly [string, string] | null
}

/** A largura de um trecho, sem o espaçamento, na mesma unidade do tamanho da letra. */
export type MedirTrecho = (trecho: Trecho, fonte: string) => number

/** Uma folga para a letra que o papel desenha um pouco mais larga do que a tela mediu. */
const FOLGA_DA_LARGURA = 0.98
const MENOR_ESCALA = 0.62
export const ALTURA_DA_LINHA = 1.15

export const familiaDaFonte = (fonte: string): string =>
  fonte === FONTE_DO_SISTEMA ? 'system-ui,-apple-system,"Segoe UI",Roboto,sans-serif' : pilhaDaFonte(fonte)

const CORPO_DA_MEDIDA = 100
let pincel: OffscreenCanvasRenderingContext2D | null | undefined

function pincelDaMedida(): OffscreenCanvasRenderingContext2D | null {
  if (pincel === undefined)
    pincel = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1).getContext('2d')
  return pincel
}

const LARGURA_MEDIA = 0.56

/** Pelo próprio navegador; onde não há um, pela largura média de uma letra. */
const medirTrecho: MedirTrecho = ({ texto, tamanho, peso }, fonte) => {
  const tela = pincelDaMedida()
  if (!tela) return [...texto].length * tamanho * LARGURA_MEDIA
  tela.font = `${Math.round(peso)} ${CORPO_DA_MEDIDA}px ${familiaDaFonte(fonte)}`
  return (tela.measureText(texto).width * tamanho) / CORPO_DA_MEDIDA
}

const quantas = (trechos: readonly Trecho[]) => trechos.reduce((soma, { texto }) => soma + [...texto].length, 0)
const semSobra = (escala: number) => Math.min(1, Math.floor(escala * 1_000) / 1_000)

/** A escala em que o texto cabe na caixa e, se em uma linha ficaria pequeno demais, onde ele se parte em duas. */
export function ajustarTexto(pedido: PedidoDeAjuste, medir: MedirTrecho = medirTrecho): TextoAjustado {
  const { rotulo, valor, fonte, espacamento, altura } = pedido
  const largura = Math.max(0.01, pedido.largura * FOLGA_DA_LARGURA)
  const daLinha = (trechos: readonly Trecho[]) => {
    const letras = trechos.reduce((soma, trecho) => soma + medir(trecho, fonte), 0)
    const espacos = quantas(trechos) * espacamento
    return { cabe: letras + espacos <= largura, escala: letras > 0 ? (largura - espacos) / letras : 0 }
  }
  const antes = rotulo ? [rotulo] : []
  const inteira = daLinha([...antes, valor])
  if (inteira.cabe) return { escala: 1, linhas: null }
  if (inteira.escala >= MENOR_ESCALA) return { escala: semSobra(inteira.escala), linhas: null }

  const escalaDaAltura = altura / (2 * ALTURA_DA_LINHA * Math.max(valor.tamanho, rotulo?.tamanho ?? 0))
  let melhor: { escala: number; linhas: readonly [string, string] } | null = null
  for (const { index } of valor.texto.matchAll(/ /g)) {
    const linhas = [valor.texto.slice(0, index), valor.texto.slice(index + 1)] as const
    const escala = Math.min(
      1,
      daLinha([...antes, { ...valor, texto: linhas[0] }]).escala,
      daLinha([{ ...valor, texto: linhas[1] }]).escala,
      escalaDaAltura,
    )
    if (!melhor || escala > melhor.escala) melhor = { escala, linhas }
  }
  if (melhor && melhor.escala >= MENOR_ESCALA) return { escala: semSobra(melhor.escala), linhas: melhor.linhas }
  return { escala: MENOR_ESCALA, linhas: melhor && escalaDaAltura >= MENOR_ESCALA ? melhor.linhas : null }
}

/** A escala em que o texto de várias linhas cabe na altura da caixa: um nome comprido não pode sair cortado. */
export function escalaDasLinhas(pedido: PedidoDeAjuste, medir: MedirTrecho = medirTrecho): number {
  const { rotulo, valor, fonte, espacamento, altura } = pedido
  const largura = Math.max(0.01, pedido.largura * FOLGA_DA_LARGURA)
  const medida = (trecho: Trecho) => ({ letras: medir(trecho, fonte), espacos: quantas([trecho]) * espacamento })
  const espaco = medida({ ...valor, texto: ' ' })
  const paragrafos = valor.texto
    .split('\n')
    .map(linha => linha.split(' ').map(palavra => medida({ ...valor, texto: palavra })))
  if (rotulo) paragrafos[0]!.unshift(medida(rotulo))
  const tamanho = Math.max(valor.tamanho, rotulo?.tamanho ?? 0)

  const cabe = (escala: number) => {
    const naEscala = ({ letras, espacos }: typeof espaco) => letras * escala + espacos
    let linhas = 0
    for (const palavras of paragrafos) {
      let usada = Number.POSITIVE_INFINITY
      for (const palavra of palavras) {
        usada += naEscala(espaco) + naEscala(palavra)
        if (usada <= largura) continue
        linhas++
        usada = naEscala(palavra)
      }
    }
    return linhas * ALTURA_DA_LINHA * tamanho * escala <= altura
  }
  let escala = 1
  while (escala > MENOR_ESCALA && !cabe(escala)) escala = Math.max(MENOR_ESCALA, escala - 0.02)
  return escala
}
