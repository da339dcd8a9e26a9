/*
 * Sums up a client as one label with a colour tone, the first match winning: demonstration
 * environment, stalled rollout, rollout under way, and in use for everything else.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import type { Ambiente } from '@/sessao/tipos'
import type { ResumoDaImplantacao } from '../implantacao/colecoes'
import { situacaoDaImplantacao } from '../implantacao/resumo'

const EM_USO: SituacaoDoCliente = { texto: 'Em uso', tom: 'ok' }

export interface SituacaoDoCliente {
  texto: string
  tom: Tom
}

/** Em que pé está um cliente, numa palavra. */
export function situacaoDoCliente(
  { demonstracao }: Ambiente,
  implantacao: ResumoDaImplantacao | undefined,
  agora: string,
): SituacaoDoCliente {
  if (demonstracao) return { texto: 'Demonstração', tom: 'info' }
  // With no rollout summary this is undefined, which matches neither state and ends in EM_USO.
  const situacao = implantacao && situacaoDaImplantacao(implantacao, agora)
  if (situacao === 'parada') return { texto: 'Implantação parada', tom: 'atencao' }
  return situacao === 'andamento' ? { texto: 'Em implantação', tom: 'aCaminho' } : EM_USO
}
