import { setImmediate as proximaVolta } from 'node:timers/promises'
import { caminhoDaColecao, novoId } from '../comum/caminhos'
import { type Cabecalho, type ComLinhas, idDaLinha, juntarLinhas, separarLinhas } from '../comum/linhas'
import type { Banco, Registro, Transacao } from './banco'

/** Mais do que isto, sem parar, prenderia quem espera pelo servidor. */
const LINHAS_POR_VEZ = 500

/** Cabeçalho e linhas no commit da transação, no lugar dos que havia. Uma vez por registro em cada transação. */
export async function gravarComLinhas<T, Campo extends keyof T & string>(
  t: Transacao,
  ambiente: string,
  forma: ComLinhas<T, Campo>,
  id: string,
  registro: NoInfer<T>,
): Promise<void> {
  const caminho = (colecao: string, doc: string) => `${caminhoDaColecao(ambiente, colecao)}/${doc}`
  const antigo = await t.ler<Cabecalho>(caminho(forma.colecao, id))
  const documentos = separarLinhas(forma, id, registro, novoId())
  for (const [i, doc] of documentos.entries()) {
    if (i % LINHAS_POR_VEZ === LINHAS_POR_VEZ - 1) await proximaVolta()
    t.gravar(caminho(doc.colecao, doc.id), doc.dados)
  }
  for (let sobra = documentos.length - 1; sobra < (antigo?.linhasGuardadas.total ?? 0); sobra++)
    t.apagar(caminho(forma.linhas, idDaLinha(id, sobra)))
}

export const lerComLinhas = <T, Campo extends keyof T & string>(
  de: Banco | Transacao,
  ambiente: string,
  forma: ComLinhas<T, Campo>,
  id: string,
): Promise<Registro<T> | null> =>
  juntarLinhas(forma, id, (colecao, filtro) => de.buscar(caminhoDaColecao(ambiente, colecao), { filtros: [filtro] }))
