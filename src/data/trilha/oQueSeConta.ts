import { linhaDaColecao } from '@/sessao/permissoes/colecoes'

export function ehAuditada(colecao: string, role: string | null | undefined, acao: string): boolean {
  const trilha = linhaDaColecao(colecao)?.trilha
  if (trilha === 'nunca' || colecao.startsWith('chaves_')) return false
  // O coração do aparelho bate a cada poucos minutos; parear e remover continuam na trilha.
  if (colecao === 'aparelhos' && acao === 'alteracao') return false
  return !(role === 'Dispositivo' && trilha === 'so-de-pessoas')
}

/** Para onde vai o dinheiro, e quanto há: a entrada vai no commit que muda o registro, e página nenhuma a pode calar. */
const CONTADAS_PELO_SERVIDOR: ReadonlySet<string> = new Set(['fornecedores', 'contas_financeiras', 'empresas'])
export const contadaPeloServidor = (colecao: string): boolean => CONTADAS_PELO_SERVIDOR.has(colecao)

/** Um gasto lançado que alguém apaga: a entrada é o que resta para dizer de quanto era. */
const COM_O_QUE_DIZIAM: ReadonlySet<string> = new Set(['abastecimentos'])
export const guardaOQueDizia = (colecao: string): boolean => COM_O_QUE_DIZIAM.has(colecao)
