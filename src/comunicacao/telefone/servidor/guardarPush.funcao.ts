import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'

/** Guarda por onde os avisos chegam ao aparelho de quem chama. Nenhuma página o lê, e por isso nenhuma o grava. */
export default funcao({
  entrada: z.object({ aparelhoId: z.string().regex(/^\w+$/), endereco: z.string().min(1).max(4_000) }),
  quem: ({ role }) => role !== null,
  async executar({ aparelhoId, endereco }, { ator, banco, sessao }) {
    const caminho = `orgs/${ator.orgId}/aparelhos/${aparelhoId}` as const
    await banco.transacao(async t => {
      if ((await t.ler(caminho))?.usuarioUid !== ator.uid)
        throw new ErroDaNuvem('permission-denied', 'Este aparelho não está com você.')
      t.atualizar(caminho, { fcmToken: endereco, fcmSessao: sessao })
    })
  },
})
