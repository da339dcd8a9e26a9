import { caminhoDaColecao } from '../../comum/caminhos'
import type { Banco } from '../banco'
import type { ArquivoGuardado } from './guardado'

/** O registro pode estar na fila de um aparelho que ficou sem rede depois do envio. */
const ESPERA_PELO_REGISTRO_MS = 60 * 86_400_000
/** O que cerca o nome de um arquivo num caminho, num endereço ou no meio de um texto. */
const SEPARADORES = /%2F|[^\w.-]/i

/** O ponto final da frase não é do nome. Letra a letra: uma expressão levaria segundos num texto só de pontos. */
function semPontosNoFim(trecho: string): string {
  let fim = trecho.length
  while (trecho[fim - 1] === '.') fim--
  return trecho.slice(0, fim)
}

const nomeDe = ({ caminho }: ArquivoGuardado): string => caminho.slice(caminho.lastIndexOf('/') + 1)

/** Outro nome pode estar escrito de mais de um jeito, e não achá-lo não provaria nada. */
const seProcura = (guardado: ArquivoGuardado): boolean => /^[\w.-]+$/.test(nomeDe(guardado))

/** Com mais nomes, procurá-los todos em cada texto custa mais do que cortá-lo em palavras. */
const MAXIMO_DE_NOMES = 1_000

/** Se algum dos nomes pode estar no texto: cortar cada um em palavras, para ter a certeza, levaria minutos. */
function peneiraDe(nomes: ReadonlySet<string>): (texto: string) => boolean {
  if (nomes.size >= MAXIMO_DE_NOMES) return () => true
  const algum = new RegExp([...nomes].map(nome => nome.replaceAll('.', '\\.')).join('|'))
  return texto => algum.test(texto)
}

/** Aqueles cujo nome não aparece em campo nenhum de registro nenhum das coleções. */
export async function semCitacao(
  banco: Banco,
  ambiente: string,
  colecoes: readonly string[],
  guardados: readonly ArquivoGuardado[],
): Promise<ArquivoGuardado[]> {
  const procurados = guardados.filter(seProcura)
  const nomes = new Set(procurados.map(nomeDe))
  for (const colecao of colecoes) {
    if (!nomes.size) break
    const podeCitar = peneiraDe(nomes)
    for await (const docs of banco.porAbrir(caminhoDaColecao(ambiente, colecao)))
      for (const { id, texto } of docs)
        for (const escrito of [id, texto])
          if (podeCitar(escrito)) for (const trecho of escrito.split(SEPARADORES)) nomes.delete(semPontosNoFim(trecho))
  }
  return procurados.filter(guardado => nomes.has(nomeDe(guardado)))
}

/** Dos envios antigos das páginas, os que ninguém cita. */
export const enviosSemUso = (
  banco: Banco,
  ambiente: string,
  colecoes: readonly string[],
  guardados: readonly ArquivoGuardado[],
  agora: number,
): Promise<ArquivoGuardado[]> =>
  semCitacao(
    banco,
    ambiente,
    colecoes,
    guardados.filter(
      ({ porUid, usadoPorOutros, criadoEm }) =>
        porUid && !usadoPorOutros && criadoEm.toMillis() < agora - ESPERA_PELO_REGISTRO_MS,
    ),
  )
