import { tamanhoPorEscrito } from '@nuvem/cliente/listasPorAbrir'
import type { Alvo, DocumentoDaConsulta, RetratoDaConsulta, RetratoDoDocumento } from '@nuvem/cliente/referencias'
import { Consulta, ReferenciaDaColecao, ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { contarLeituras } from './lote'

type Documento = DocumentoDaConsulta | RetratoDoDocumento
type Retrato = RetratoDaConsulta | RetratoDoDocumento

/** Quem volta a uma tela em menos tempo que isto é servido da resposta que a página ainda tem. */
export const JANELA_DE_REESCUTA_MS = 5 * 60_000

/** O último momento em que cada pergunta foi contada ou fechada. */
const momentos = new Map<string, number>()

export function chaveDoAlvo(alvo: Alvo): string {
  try {
    if (alvo instanceof ReferenciaDoDocumento) return `d:${alvo.caminho}`
    if (alvo instanceof ReferenciaDaColecao) return `c:${alvo.caminho}`
    const { colecao, filtros, ordem, limite, depoisDe } = alvo.crua
    return `q:${JSON.stringify([colecao, filtros, ordem, limite ?? null, depoisDe ?? null])}`
  } catch {
    return `x:${Math.random()}`
  }
}

const ultimoSegmento = (caminho: string): string => caminho.slice(caminho.lastIndexOf('/') + 1)

function colecaoDoAlvo(alvo: Alvo, documentos?: readonly Documento[]): string {
  try {
    if (alvo instanceof ReferenciaDoDocumento) return alvo.colecao.id
    if (alvo instanceof Consulta && alvo.caminho) return ultimoSegmento(alvo.caminho)
    return documentos?.[0]?.ref.colecao.id || '?'
  } catch {
    return '?'
  }
}

const AMOSTRA = 20

/** Mede alguns documentos e estende a média aos outros: passar milhares a texto custaria mais que a própria leitura. */
export function tamanhoEstimado(documentos: readonly Documento[]): number {
  const existentes = documentos.filter(doc => doc.exists())
  if (!existentes.length) return 0
  const passo = Math.max(1, Math.floor(existentes.length / AMOSTRA))
  const medidos = existentes.filter((_, i) => i % passo === 0)
  const soma = medidos.reduce((total, doc) => total + tamanhoPorEscrito(doc.data() ?? {}), 0)
  return Math.round((soma / medidos.length) * existentes.length)
}

export interface Medidor {
  readonly chave: string
  /** Quantas leituras este retrato custou. */
  contar(retrato: Retrato): number
  desligou(): void
}

const ehConsulta = (retrato: Retrato): retrato is RetratoDaConsulta => 'docs' in retrato

/** Os documentos que um retrato depois do primeiro trouxe do servidor. */
function documentosNovos(retrato: Retrato): readonly Documento[] {
  if (retrato.daCopia) return []
  if (!ehConsulta(retrato)) return retrato.temPendencias ? [] : [retrato]
  return retrato.mudancas().flatMap(({ tipo, doc }) => (tipo === 'removed' ? [] : [doc]))
}

export function medirConsulta(alvo: Alvo, relogio: () => number = Date.now): Medidor {
  const chave = chaveDoAlvo(alvo)
  const colecao = colecaoDoAlvo(alvo)
  let primeiro = true

  const custo = (retrato: Retrato): readonly [leituras: number, documentos: readonly Documento[]] => {
    if (!primeiro) {
      const novos = documentosNovos(retrato)
      return [novos.length, novos]
    }
    primeiro = false
    const agora = relogio()
    const recente = agora - (momentos.get(chave) ?? Number.NEGATIVE_INFINITY) < JANELA_DE_REESCUTA_MS
    momentos.set(chave, agora)
    if (recente) return [0, []]
    // Uma resposta vazia também custa uma leitura.
    return ehConsulta(retrato) ? [Math.max(1, retrato.size), retrato.docs] : [1, [retrato]]
  }

  return {
    chave,
    contar(retrato) {
      try {
        const [leituras, documentos] = custo(retrato)
        if (leituras) {
          const onde = colecao === '?' ? colecaoDoAlvo(alvo, documentos) : colecao
          contarLeituras(leituras, onde, tamanhoEstimado(documentos))
        }
        return leituras
      } catch (erro) {
        console.warn('[medição] snapshot não contado', erro)
        return 0
      }
    },
    desligou() {
      momentos.set(chave, relogio())
    },
  }
}
