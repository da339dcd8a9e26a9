/*
 * Starts a server with its clock set to the measurement day and fills it from a generated company,
 * one collection after another. The server and the generator start side by side, since neither
 * needs the other. The caller gets the server back still open and has to close it.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { DadosCrus } from '@nuvem/comum/valores'
import { Lote } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { abrirServidorProprio, type ServidorProprio } from '../base/servidorProprio'
import { DIA_DAS_MEDIDAS, empresaGrande } from './empresaGrande'

const DOCUMENTOS_POR_COMMIT = 500

/**
 * O servidor construído, no dia das medidas, com a empresa grande: pessoas, postos, lotações e as coleções pedidas. Só
 * entram os documentos que `serve` aceita.
 */
export async function abrirComMuitaGente(
  colecoes: readonly string[] = [],
  pessoas = 5_000,
  serve: (colecao: string, documento: DadosCrus) => boolean = () => true,
): Promise<ServidorProprio> {
  const [servidor, acervo] = await Promise.all([
    abrirServidorProprio({ agora: DIA_DAS_MEDIDAS }),
    empresaGrande(pessoas),
  ])
  for (const colecao of ['postos', 'funcionarios', 'escalas', ...colecoes]) {
    const documentos = acervo(colecao).filter(documento => serve(colecao, documento))
    // With 1,200 accepted documents the commits carry 500, 500 and 200; with none accepted, the
    // loop body doesn't run.
    for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_COMMIT) {
      const lote = new Lote()
      // The id goes into the path and stays out of the stored fields.
      for (const { id, ...dados } of documentos.slice(i, i + DOCUMENTOS_POR_COMMIT))
        lote.mesclar(`${caminhoDaColecao(AMBIENTE_DE_DEMONSTRACAO, colecao)}/${id}`, dados)
      await servidor.semear(lote)
    }
  }
  return servidor
}
