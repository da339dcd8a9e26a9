import { COLECAO_RESCISOES, partesDoIdDaConta, type Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { COMPLEMENTAR_COM_LINHAS } from '@/folha/diferencas/folhaComplementar'
import type { CabecalhoDaComplementar } from '@/folha/diferencas/tipos'
import { prefixoDasContasDaComplementar } from '../../custoDaFolha/contasDaComplementar'
import { ORIGEM_DA_COMPLEMENTAR } from '../../despesa'
import type { DespesaNaMesa } from '../../servidor/despesaNaMesa'

/** Desfazer uma rescisão ou uma complementar cancela as contas dela, mas não alcança a que já estava na lixeira. */
export async function fonteDesfeita({ t, ator, despesa }: DespesaNaMesa): Promise<string | null> {
  if (despesa.exclusao?.statusAnterior === 'Cancelada') return null
  const raiz = `orgs/${ator.orgId}`
  const daRescisao = partesDoIdDaConta(despesa.id)
  if (daRescisao) {
    const rescisao = await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${daRescisao.rescisaoId}`)
    return rescisao?.situacao === 'confirmada'
      ? null
      : 'A rescisão que gerou este lançamento foi desfeita — ele não é mais devido.'
  }
  if (despesa.origem !== ORIGEM_DA_COMPLEMENTAR) return null
  const emVigor = await t.buscar<CabecalhoDaComplementar>(`${raiz}/${COMPLEMENTAR_COM_LINHAS.colecao}`, {
    filtros: [['canceladaEm', '==', null]],
  })
  return emVigor.some(({ id }) => despesa.id.startsWith(prefixoDasContasDaComplementar(id)))
    ? null
    : 'A folha complementar que gerou este lançamento foi cancelada — ele não é mais devido.'
}
