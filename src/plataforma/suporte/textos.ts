export interface MotivoDoAcesso {
  id: string
  rotulo: string
}

export const motivosDoAcesso: readonly MotivoDoAcesso[] = [
  { id: 'suporte', rotulo: 'Suporte pedido pelo cliente' },
  { id: 'investigacao', rotulo: 'Investigação de um problema' },
  { id: 'demonstracao', rotulo: 'Demonstração do sistema' },
  { id: 'outro', rotulo: 'Outro motivo' },
]

export interface MotivoDado {
  motivo: string
  detalhe?: string
}

/** O que falta dizer antes de entrar; nulo quando já se pode. */
export function conferirEntrada(motivo: string, detalhe: string): string | null {
  if (!motivosDoAcesso.some(m => m.id === motivo)) return 'Escolha o motivo da entrada.'
  return motivo === 'demonstracao' || detalhe.trim() ? null : 'Escreva o que você vai fazer.'
}

function textoDaEntrada(dado: MotivoDado | null | undefined): string {
  if (!dado) return 'A equipe da Tarvo Control entrou no ambiente (motivo não informado).'
  const rotulo = motivosDoAcesso.find(m => m.id === dado.motivo)?.rotulo ?? 'não informado'
  return `A equipe da Tarvo Control entrou no ambiente — motivo: ${rotulo}${dado.detalhe ? ` (${dado.detalhe})` : ''}.`
}

function textoDaSaida(minutos: number | null | undefined): string {
  const conhecidos = typeof minutos === 'number' && Number.isFinite(minutos) && minutos >= 0
  const duracao = conhecidos ? ` depois de ${Math.max(1, Math.round(minutos))} min` : ''
  return `A equipe da Tarvo Control saiu do ambiente${duracao}.`
}

/** O que o cliente lê, no histórico dele, de cada visita da equipe da plataforma. */
export const textoDoAcessoDoSuporte = (
  tipo: 'entrada' | 'saida',
  dado?: MotivoDado | null,
  minutos?: number | null,
): string => (tipo === 'entrada' ? textoDaEntrada(dado) : textoDaSaida(minutos))
