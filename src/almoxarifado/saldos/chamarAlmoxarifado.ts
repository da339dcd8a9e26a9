import { noServidor, type OpcoesDaChamada } from '@nuvem/cliente/funcoes'
import { lerFalha } from '@/sessao/erros/falha'
import type { DestinoDoAlmoxarifado } from '../tiposDoMaterial'
import type { AcaoDoAlmoxarifado, AcoesDoAlmoxarifado } from './acoes'

const SEM_RESPOSTA = 'Não consegui falar com o servidor do almoxarifado. Confira a internet e tente de novo.'

export interface JaGravado {
  id: string
  numero: string
}

/** O caminho de toda mudança de saldo: `chamarAlmoxarifado({ acao: 'documento', documento })`. */
export async function chamarAlmoxarifado<A extends AcaoDoAlmoxarifado>(
  campos: { acao: A } & AcoesDoAlmoxarifado[A]['pede'],
  opcoes?: OpcoesDaChamada,
): Promise<AcoesDoAlmoxarifado[A]['responde']> {
  const chamar = noServidor<typeof import('../servidor/almoxarifadoAcao.funcao')>('almoxarifadoAcao', opcoes)
  try {
    return (await chamar(campos)) as AcoesDoAlmoxarifado[A]['responde']
  } catch (erro) {
    const { codigo: code, frase } = lerFalha(erro)
    const { details } = Object(erro)
    const semFrase = !frase || code === 'internal' || frase.toLowerCase() === 'internal'
    // O código vai junto: é ele que separa a falta de rede de uma recusa.
    throw Object.assign(
      new Error(semFrase ? SEM_RESPOSTA : frase),
      code && { code },
      details !== undefined && { details },
    )
  }
}

/** A chave deste pedido já gravou outro: o documento que está lá, ou nulo para qualquer outra falha. */
export const documentoJaGravado = (erro: unknown): JaGravado | null =>
  (lerFalha(erro).detalhes.jaGravado as JaGravado | undefined) ?? null

/** O servidor é que põe os nomes. */
export function destinoDoAlmoxarifado(destino: DestinoDoAlmoxarifado): DestinoDoAlmoxarifado {
  if (destino.tipo === 'pessoa') return { tipo: 'pessoa', funcionarioId: destino.funcionarioId }
  return destino.tipo === 'posto' ? { tipo: 'posto', postoId: destino.postoId } : { tipo: 'setor', nome: destino.nome }
}

/** O que espera pela rede leva também o nome do posto: ele pode ser apagado antes de o documento chegar. */
export const destinoNaFila = (destino: DestinoDoAlmoxarifado): DestinoDoAlmoxarifado =>
  destino.tipo === 'posto'
    ? { tipo: 'posto', postoId: destino.postoId, ...(destino.nome && { nome: destino.nome }) }
    : destinoDoAlmoxarifado(destino)

// A sessão que expirou, o excesso de pedidos e a falha do próprio servidor nada dizem do documento: ele espera.
const PASSAM =
  /unavailable|deadline-exceeded|network|cancelled|aborted|internal|unauthenticated|resource-exhausted|^auth\//i

/** O servidor respondeu, e falhou com este pedido: com os outros talvez não. */
export const falhouNoServidor = (erro: unknown): boolean => lerFalha(erro).codigo === 'internal'

export const semPermissao = (erro: unknown): boolean => lerFalha(erro).codigo.includes('permission-denied')

/** Verdadeiro para a falha que passa com o tempo; falso para uma recusa. */
export function ehFaltaDeRede(erro: unknown): boolean {
  const { codigo, frase } = lerFalha(erro)
  // Uma recusa pode falar de um "Cabo de internet".
  if (codigo) return PASSAM.test(codigo)
  return globalThis.navigator?.onLine === false || /network|failed to fetch|internet/i.test(frase)
}
