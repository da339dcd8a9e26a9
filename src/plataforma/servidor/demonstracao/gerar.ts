import type { DadosCrus } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import type { Acervo, DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'

const ARQUIVOS = import.meta.glob<{ parte: ParteDaDemonstracao }>('/src/*/**/demonstracao.ts')

type Partes = Record<string, ParteDaDemonstracao>

async function carregarPartes(): Promise<Partes> {
  const partes: Partes = {}
  for (const [arquivo, carregar] of Object.entries(ARQUIVOS))
    partes[arquivo.slice('/src/'.length, -'/demonstracao.ts'.length)] = (await carregar()).parte
  return partes
}

/** As salas na ordem em que uma pode ler o que a outra escreveu: todas, ou as pedidas e aquelas de que elas precisam. */
export function emOrdem(partes: Partes, pedidas: readonly string[] = Object.keys(partes)): string[] {
  const ordem: string[] = []
  const visitar = (sala: string, caminho: readonly string[]): void => {
    if (ordem.includes(sala)) return
    if (caminho.includes(sala)) throw new Error(`Partes em círculo: ${[...caminho, sala].join(' → ')}.`)
    if (!partes[sala]) throw new Error(`A parte "${caminho.at(-1)}" depende de "${sala}", que não existe.`)
    for (const anterior of partes[sala].depoisDe ?? []) visitar(anterior, [...caminho, sala])
    ordem.push(sala)
  }
  for (const sala of pedidas.toSorted()) visitar(sala, [])
  return ordem
}

/** O que uma sala deu. Sem os exemplos de que precisa, ela é pulada; as outras seguem. */
export interface SalaGerada {
  sala: string
  documentos: DocumentoDeExemplo[]
  erro?: unknown
  /** A sala que lhe faltou. */
  pulada?: string
}

/** As salas uma a uma, à medida que nascem; uma pode completar os campos de um documento de outra. */
export async function* gerarPorSala(
  hoje: Dia,
  ambiente: string,
  pedidas?: readonly string[],
): AsyncGenerator<SalaGerada> {
  const partes = await carregarPartes()
  const semExemplos = new Set<string>()
  const guardados = new Map<string, Map<string, DadosCrus>>()
  const acervo: Acervo = <T extends { id: string }>(colecao: string) =>
    [...(guardados.get(colecao) ?? [])].map(([id, dados]) => ({ ...dados, id }) as T)

  const completar = (documento: DocumentoDeExemplo): DocumentoDeExemplo => {
    const { colecao, id, dados } = documento
    const daColecao = guardados.get(colecao) ?? new Map<string, DadosCrus>()
    const completo = { ...daColecao.get(id), ...dados }
    guardados.set(colecao, daColecao.set(id, completo))
    // A parte que só completa o registro de outra não lhe muda o dia em que nasceu.
    return completo.criadoEm ? { ...documento, dados: { ...dados, criadoEm: completo.criadoEm } } : documento
  }

  function gerar(sala: string): SalaGerada {
    const pulada = partes[sala]!.depoisDe?.find(anterior => semExemplos.has(anterior))
    if (pulada) return { sala, documentos: [], pulada }
    try {
      return { sala, documentos: partes[sala]!.gerar(hoje, acervo, ambiente).map(completar) }
    } catch (erro) {
      return { sala, documentos: [], erro }
    }
  }

  for (const sala of emOrdem(partes, pedidas)) {
    const gerada = gerar(sala)
    if (gerada.erro || gerada.pulada) semExemplos.add(sala)
    yield gerada
  }
}

/** Tudo de uma vez, para os testes e as medidas. */
export async function gerarDemonstracao(hoje: Dia): Promise<Map<string, DocumentoDeExemplo[]>> {
  const porSala = new Map<string, DocumentoDeExemplo[]>()
  for await (const { sala, documentos, erro } of gerarPorSala(hoje, AMBIENTE_DE_DEMONSTRACAO)) {
    if (erro) throw erro
    porSala.set(sala, documentos)
  }
  return porSala
}
