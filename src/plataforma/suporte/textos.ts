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

const ANTES_DO_MOTIVO = '— motivo: '

function textoDaEntrada(dado: MotivoDado | null | undefined): string {
  if (!dado) return 'A equipe da Tarvo Control entrou no ambiente (motivo não informado).'
  const rotulo = motivosDoAcesso.find(m => m.id === dado.motivo)?.rotulo ?? 'não informado'
  return `A equipe da Tarvo Control entrou no ambiente ${ANTES_DO_MOTIVO}${rotulo}${dado.detalhe ? ` (${dado.detalhe})` : ''}.`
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

export interface MotivoLido {
  id: string | null
  rotulo: string | null
  detalhe: string | null
}

const SEM_MOTIVO: MotivoLido = { id: null, rotulo: null, detalhe: null }
// Um rótulo pode ser o começo de outro: o mais longo é tentado antes.
const DO_MAIS_LONGO = motivosDoAcesso.toSorted((a, b) => b.rotulo.length - a.rotulo.length)

/** O motivo de uma entrada, de volta do texto que ficou no histórico do cliente. */
export function lerMotivoDoResumo(resumo: unknown): MotivoLido {
  const texto = typeof resumo === 'string' ? resumo : ''
  const comeco = texto.indexOf(ANTES_DO_MOTIVO)
  if (comeco < 0) return SEM_MOTIVO
  const dito = texto.slice(comeco + ANTES_DO_MOTIVO.length).replace(/\.\s*$/, '')
  const motivo = DO_MAIS_LONGO.find(({ rotulo }) => dito.startsWith(rotulo))
  if (!motivo) return SEM_MOTIVO
  const detalhe = /^\((.*)\)$/s.exec(dito.slice(motivo.rotulo.length).trim())?.[1]
  return { ...motivo, detalhe: detalhe?.trim() || null }
}
