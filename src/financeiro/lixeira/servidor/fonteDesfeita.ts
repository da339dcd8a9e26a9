/*
 * Looks for a reason not to bring a trashed expense back: either what generated it was undone, or
 * the same debt is already charged by another account. The expense id identifies a severance and
 * origem a supplementary payroll; whatever is neither goes to the search for a duplicate among
 * commissions and purchases. A sentence stops the restore and null lets it go on.
 */
import { diaBr, mesBr } from '@/data/calendario/textos'
import { ORIGEM_DA_COMPLEMENTAR } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { prefixoDasContasDaComplementar } from '@/folha/contas/contasDaComplementar'
import { COMPLEMENTAR_COM_LINHAS } from '@/folha/diferencas/folhaComplementar'
import type { CabecalhoDaComplementar } from '@/folha/diferencas/tipos'
import { COLECAO_RESCISOES, partesDoIdDaConta, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { contaAQuePassou } from '@/vendas/comissoes/apurarComissoes'
import { lerContasDasComissoes } from '@/vendas/comissoes/servidor/lerComissoes'
import { compraDaConta, entregaQueJaOCobra } from '../../comprar/receberCompra'
import type { Compra } from '../../comprar/tipos'
import type { DespesaNaMesa } from '../../servidor/despesaNaMesa'

async function jaSeDevePorOutra({
  t,
  ator,
  despesa,
}: Pick<DespesaNaMesa, 't' | 'ator' | 'despesa'>): Promise<string | null> {
  // The && spares reading the commission accounts when the expense carries no commission.
  const comissao = despesa.comissao && contaAQuePassou(despesa, await lerContasDasComissoes(t, ator.orgId))?.comissao
  if (comissao)
    return `O que se devia por esta comissão já passou à de ${comissao.vendedorNome} de ${mesBr(comissao.competencia)}. Restaurada esta também, seria paga duas vezes.`
  const compraId = compraDaConta(despesa.id)
  const compra = compraId ? await t.ler<Compra>(`orgs/${ator.orgId}/compras/${compraId}`) : null
  // The expense's own id goes along with the purchase, since the question is whether another
  // delivery's account already charges this material.
  const outra = compra && entregaQueJaOCobra(compra, despesa.id)
  return outra
    ? `Este material só chegou em ${diaBr(outra.em)}, e já tem a conta dessa entrega, de ${formatarCentavos(outra.valorCentavos)}. Restaurada esta também, ele seria pago duas vezes.`
    : null
}

/** Desfazer uma rescisão ou uma complementar cancela as contas dela, mas não alcança a que já estava na lixeira. */
export async function fonteDesfeita({ t, ator, despesa }: DespesaNaMesa): Promise<string | null> {
  // An expense that was already cancelled when it entered the trash skips the search for its
  // source.
  if (despesa.exclusao?.statusAnterior === 'Cancelada') return null
  const raiz = `orgs/${ator.orgId}`
  const daRescisao = partesDoIdDaConta(despesa.id)
  if (daRescisao) {
    const rescisao = await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${daRescisao.rescisaoId}`)
    // A severance that no longer exists is refused like one undone. Any reintegracao object
    // counts, even an empty one, although situacao still says confirmada.
    return rescisao?.situacao === 'confirmada' && !rescisao.reintegracao
      ? null
      : 'A rescisão que gerou este lançamento foi desfeita — ele não é mais devido.'
  }
  if (despesa.origem !== ORIGEM_DA_COMPLEMENTAR) return jaSeDevePorOutra({ t, ator, despesa })
  // Only payrolls still in force are fetched, so a cancelled one simply offers no prefix to match.
  // With payroll c in force, complementar_c_p may return; once c has canceladaEm set, nothing
  // matches and the refusal is given.
  const emVigor = await t.buscar<CabecalhoDaComplementar>(`${raiz}/${COMPLEMENTAR_COM_LINHAS.colecao}`, {
    filtros: [['canceladaEm', '==', null]],
  })
  return emVigor.some(({ id }) => despesa.id.startsWith(prefixoDasContasDaComplementar(id)))
    ? null
    : 'A folha complementar que gerou este lançamento foi cancelada — ele não é mais devido.'
}
