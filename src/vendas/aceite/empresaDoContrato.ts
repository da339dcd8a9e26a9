import type { Empresa } from '@/cadastro/tipos'
import type { Contrato } from '@/faturamento/tipos'

export const FALTA_A_EMPRESA = 'Escolha qual empresa do grupo executa este contrato.'

export const empresasAtivas = <E extends Pick<Empresa, 'ativo'>>(empresas: readonly E[]): E[] =>
  empresas.filter(({ ativo }) => ativo !== false)

/** Quem executa o contrato que a proposta não diz: a do que ele continua, a que se escolheu ou a única ativa. */
export function empresaSemProposta(
  anterior: Pick<Contrato, 'empresaId'> | undefined,
  escolhida: string | undefined,
  empresas: readonly Pick<Empresa, 'id' | 'ativo'>[],
): string {
  const ativas = empresasAtivas(empresas).map(({ id }) => id)
  const dita = [anterior?.empresaId, escolhida].find(id => id && ativas.includes(id))
  return dita ?? (ativas.length === 1 ? ativas[0]! : '')
}
