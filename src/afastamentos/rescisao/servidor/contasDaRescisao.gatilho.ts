/*
 * Keeps the copy of each bill inside its rescission in step with the bill itself. Creation does
 * not count, because only a bill that already existed passes `quando`.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Despesa } from '@/data/lancamentos/despesa'
import {
  COLECAO_RESCISOES,
  type ContaDaRescisao,
  ORIGEM_DA_RESCISAO,
  partesDoIdDaConta,
  type Rescisao,
  retratoDaConta,
} from '@/folha/rescisao/rescisaoConfirmada'

/** O RH não lê o Contas a Pagar: é pela rescisão que sabe se o acerto foi pago. */
export default gatilho<Despesa>({
  colecao: 'despesas',
  quando: ({ antes }) => antes?.origem === ORIGEM_DA_RESCISAO,
  async executar({ ambiente, id }, { banco }) {
    const partes = partesDoIdDaConta(id)
    if (!partes) return
    const caminho = `orgs/${ambiente}/${COLECAO_RESCISOES}/${partes.rescisaoId}` as const
    await banco.transacao(async t => {
      const despesa = await t.ler<Despesa>(`orgs/${ambiente}/despesas/${id}`)
      // A rescission that no longer holds this bill is left untouched.
      if ((await t.ler<Rescisao>(caminho))?.contas[partes.parte]?.id !== id) return
      // A deleted bill is recorded as cancelled, with no payment date.
      const conta: ContaDaRescisao = despesa ? retratoDaConta(despesa) : { id, situacao: 'Cancelada', pagaEm: null }
      t.atualizar(caminho, { [`contas.${partes.parte}`]: conta })
    })
  },
})
