import { noServidor } from '@nuvem/cliente/funcoes'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import type { AcoesDoConector, Contrato } from '../../contratos'

const waQrAcao = noServidor<Contrato<object, unknown>>('waQrAcao')

/** Tudo o que se pede ao número do escritório. A recusa traz a frase do servidor. */
export const chamarAcaoDoConector = <A extends keyof AcoesDoConector>(
  acao: A,
  dados: AcoesDoConector[A]['pede'],
): Promise<AcoesDoConector[A]['responde']> =>
  waQrAcao({ orgId: lerOrgIdAtual(), acao, ...dados }) as Promise<AcoesDoConector[A]['responde']>
