import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { abrirMesa, gravarComData, type MesaDeAlguem } from '@/data/servidor/mesa'
import { conferirLimites } from '@/sessao/servidor/limites'

/** Uma conta a pagar lida na transação, por quem alcança a empresa dela. */
export interface DespesaNaMesa extends MesaDeAlguem {
  despesa: Despesa
}

export async function porADespesaNaMesa(t: Transacao, contexto: Contexto, id: string): Promise<DespesaNaMesa> {
  const mesa = abrirMesa(t, contexto.ator)
  const despesa = await t.ler<Despesa>(`${mesa.raiz}/despesas/${id}`)
  if (!despesa) throw new ErroDaNuvem('not-found', 'Este lançamento não existe mais.')
  await conferirLimites(contexto, { empresa: despesa.empresaId })
  return { ...mesa, despesa }
}

/** Pagamento, estorno e as outras marcas, com a trilha. O campo que vem `undefined` sai da conta. */
export function mudarADespesa(mesa: DespesaNaMesa, patch: Partial<Despesa>): void {
  const depois = { ...mesa.despesa, ...patch }
  gravarComData(mesa, 'despesas', mesa.despesa, depois)
  mesa.despesa = depois
}
