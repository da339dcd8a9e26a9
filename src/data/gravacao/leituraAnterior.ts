import { lerDocumento, type OpcoesDaLeitura } from '../../../nuvem/cliente/banco'
import type { Dados } from '../../../nuvem/comum/valores'
import { classeDoErro } from '../../shell/erros/classes'
import { docDoAmbiente } from '../leituras/referencias'
import { contarLeituras } from '../medicao/lote'
import { tamanhoEstimado } from '../medicao/medidor'

/** Os campos do documento como está agora; nulo quando não existe. */
export async function lerDocumentoAtual(colecao: string, id: string, opcoes?: OpcoesDaLeitura): Promise<Dados | null> {
  const lido = await lerDocumento(docDoAmbiente(colecao, id), opcoes)
  if (!lido.daCopia) contarLeituras(1, colecao, tamanhoEstimado([lido]))
  return lido.data() ?? null
}

/** Num sinal que vai e vem, a gravação não espera mais que isto para ficar guardada no aparelho. */
const ESPERA_MS = 1_500

const semConexao = (erro: unknown): boolean => classeDoErro(erro) === 'unavailable'

/**
 * A versão que a gravação vai mudar, para a trilha e para as chaves. Sem sinal vale a cópia do aparelho, e quando nem
 * ela existe a gravação segue: um registro feito na rua não se perde por falta de leitura.
 */
export async function lerVersaoAnterior(colecao: string, id: string): Promise<Dados | null> {
  const daCopia = async () => {
    try {
      return await lerDocumentoAtual(colecao, id, { de: 'copia' })
    } catch (erro) {
      if (semConexao(erro)) return null
      throw erro
    }
  }
  let relogio: ReturnType<typeof setTimeout> | undefined
  const demora = new Promise<'demora'>(resolver => {
    relogio = setTimeout(resolver, ESPERA_MS, 'demora')
  })
  try {
    const lida = await Promise.race([lerDocumentoAtual(colecao, id), demora])
    return lida === 'demora' ? await daCopia() : lida
  } catch (erro) {
    if (semConexao(erro)) return await daCopia()
    throw erro
  } finally {
    clearTimeout(relogio)
  }
}
