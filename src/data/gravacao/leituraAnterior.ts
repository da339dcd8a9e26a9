import { consulta, idDoDocumento, lerConsulta, lerDocumento, type OpcoesDaLeitura, onde } from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { classeDoErro } from '@/sessao/erros/classes'
import { colecaoDoAmbiente, docDoAmbiente } from '../leituras/referencias'
import { contarLeituras } from '../medicao/lote'
import { tamanhoEstimado } from '../medicao/medidor'
import { ouvirServidor, temServidor } from '../offline/useTemServidor'

/** Os campos do documento como está agora; nulo quando não existe. */
export async function lerDocumentoAtual(colecao: string, id: string, opcoes?: OpcoesDaLeitura): Promise<Dados | null> {
  const lido = await lerDocumento(docDoAmbiente(colecao, id), opcoes)
  if (!lido.daCopia) contarLeituras(1, colecao, tamanhoEstimado([lido]))
  return lido.data() ?? null
}

/** Num sinal que vai e vem, a gravação não espera mais que isto para ficar guardada no aparelho. */
const ESPERA_MS = 1_500

const semConexao = (erro: unknown): boolean => classeDoErro(erro) === 'unavailable'

/** O que o servidor responder a tempo; sem sinal, ou se ele demora, o que a cópia do aparelho tiver. */
export async function seVierATempo<T>(
  doServidor: () => Promise<T>,
  daCopia: () => Promise<T>,
  esperaMs = ESPERA_MS,
): Promise<T> {
  // Quem já se sabe sem rede não espera nada: recarregar a página nesse meio-tempo perderia o que se salvou.
  if (!temServidor()) return daCopia()
  let relogio: ReturnType<typeof setTimeout> | undefined
  let pararDeOuvir = () => {}
  const demora = new Promise<'demora'>(resolver => {
    relogio = setTimeout(resolver, esperaMs, 'demora')
    pararDeOuvir = ouvirServidor(() => temServidor() || resolver('demora'))
  })
  try {
    const lida = await Promise.race([doServidor(), demora])
    return lida === 'demora' ? await daCopia() : lida
  } catch (erro) {
    if (semConexao(erro)) return await daCopia()
    throw erro
  } finally {
    clearTimeout(relogio)
    pararDeOuvir()
  }
}

async function lerDaCopia(colecao: string, id: string): Promise<Dados | null> {
  try {
    return await lerDocumentoAtual(colecao, id, { de: 'copia' })
  } catch (erro) {
    if (semConexao(erro)) return null
    throw erro
  }
}

/**
 * A versão que a gravação vai mudar, para as chaves e para juntar o que se editou. Sem sinal vale a cópia do aparelho, e quando nem
 * ela existe a gravação segue: um registro feito na rua não se perde por falta de leitura.
 */
export const lerVersaoAnterior = (colecao: string, id: string): Promise<Dados | null> =>
  seVierATempo(
    () => lerDocumentoAtual(colecao, id),
    () => lerDaCopia(colecao, id),
  )

async function lerJuntos(colecao: string, ids: readonly string[]): Promise<(Dados | null)[]> {
  const { docs } = await lerConsulta(consulta(colecaoDoAmbiente(colecao), onde(idDoDocumento(), 'in', ids)), {
    de: 'servidor',
  })
  contarLeituras(Math.max(1, docs.length), colecao, tamanhoEstimado(docs))
  const porId = new Map(docs.map(doc => [doc.id, doc.data<Dados>()]))
  return ids.map(id => porId.get(id) ?? null)
}

/** As de muitos registros, na ordem dos ids, numa viagem só ao servidor. */
export const lerVersoesAnteriores = async (
  colecao: string,
  ids: readonly string[],
  esperaMs = ESPERA_MS,
): Promise<(Dados | null)[]> =>
  ids.length
    ? seVierATempo(
        () => lerJuntos(colecao, ids),
        () => Promise.all(ids.map(id => lerDaCopia(colecao, id))),
        esperaMs,
      )
    : []
