import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Despesa } from '../despesa'

/** Uma conta a pagar lida na transação, por quem alcança a empresa dela. */
export interface DespesaNaMesa {
  t: Transacao
  ator: Ator
  despesa: Despesa
}

export async function porADespesaNaMesa(t: Transacao, contexto: Contexto, id: string): Promise<DespesaNaMesa> {
  const { ator } = contexto
  const despesa = await t.ler<Despesa>(`orgs/${ator.orgId}/despesas/${id}`)
  if (!despesa) throw new ErroDaNuvem('not-found', 'Este lançamento não existe mais.')
  await conferirLimites(contexto, { empresa: despesa.empresaId })
  return { t, ator, despesa }
}

/** Pagamento, estorno e as outras marcas, com a trilha. O campo que vem `undefined` sai da conta. */
export function mudarADespesa(mesa: DespesaNaMesa, patch: Partial<Despesa>): void {
  const { t, ator } = mesa
  const { id, ...antes } = mesa.despesa
  const depois = Object.fromEntries(Object.entries({ ...antes, ...patch }).filter(([, valor]) => valor !== undefined))
  t.gravar(`orgs/${ator.orgId}/despesas/${id}`, { ...depois, atualizadoEm: new Date() })
  anotarNaTrilha(t, ator, 'alteracao', 'despesas', id, antes, depois)
  mesa.despesa = { ...mesa.despesa, ...patch }
}
