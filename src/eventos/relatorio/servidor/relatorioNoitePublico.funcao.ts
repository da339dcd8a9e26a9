import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { z } from 'zod'
import { FINALIDADE_DO_LINK, type RelatorioParaACasa, relatorioParaACasa } from './relatorioNaMesa'

/** A página que a casa abre pelo link. Outro ambiente, outra noite e um token errado ouvem a mesma coisa. */
export default funcaoPublica({
  entrada: z.object({ orgId: z.string().max(128), eventoId: z.string().max(128), token: z.string().max(100) }),
  async executar({ orgId, eventoId, token }, { banco, links, origem }): Promise<RelatorioParaACasa> {
    const { ambiente, alvo } = await links.conferir(FINALIDADE_DO_LINK, token, origem)
    if (ambiente !== orgId || alvo !== eventoId) throw linkInvalido()
    const relatorio = await banco.transacao(t => relatorioParaACasa(t, ambiente, alvo))
    if (!relatorio) throw linkInvalido()
    return relatorio
  },
})
