/*
 * Reads, inside the transaction, the account a bill is settled through and gathers what the
 * judgement between companies needs: the policy, the user's confirmation, names and the moment. It
 * refuses an account that is gone, inactive or out of the user's reach, but does not judge the
 * companies itself.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcanca } from '../aprovar/servidor/fonte'
import type { ContaFinanceira } from '../contas/tipos'
import type { ContaDaBaixa } from '../entreEmpresas/veredictoDaBaixa'

/** A conta por onde um título é pago ou recebido, com o que é preciso para julgá-la entre as empresas. */
export async function lerContaDaBaixa(
  t: Transacao,
  ator: Ator,
  pedido: { contaBancariaId?: string | null; entreEmpresas?: boolean },
): Promise<ContaDaBaixa> {
  const raiz = `orgs/${ator.orgId}`
  const conta = pedido.contaBancariaId
    ? await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${pedido.contaBancariaId}`)
    : null
  // Settling without an account is allowed and gives a null `conta`. Only an explicit `ativo:
  // false` blocks; an account without the field counts as active.
  if (pedido.contaBancariaId && (!conta || conta.ativo === false))
    throw recusa('A conta escolhida não está mais ativa — escolha outra.')
  if (conta && !alcanca(ator, 'contas_financeiras', conta))
    throw new ErroDaNuvem('permission-denied', 'Seu acesso não alcança a empresa desta conta.')
  const dp = await t.ler<{ transferenciaEntreEmpresas?: ContaDaBaixa['politica'] }>(`${raiz}/config/dp`)
  // Names matter only when there is an account to compare.
  const empresas = conta ? await t.buscar<Empresa>(`${raiz}/empresas`) : []
  return {
    conta,
    politica: dp?.transferenciaEntreEmpresas,
    confirmou: !!pedido.entreEmpresas,
    nomeDaEmpresa: empresaId => empresas.find(empresa => empresa.id === empresaId)?.nome ?? 'outra empresa',
    por: ator.nome,
    agoraIso: agoraEmISO(),
  }
}
