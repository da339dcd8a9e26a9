/*
 * Removes one benefit profile from the stored DP parameters, for callers who hold the dpParametros
 * permission. Usage is counted first, then a transaction rereads the list, refuses or filters it,
 * and writes the audit entry together with the change.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { registrosDe } from '../../transporte/valeTransporte'
import { nomeDoPerfil } from '../perfis'
import { recusaDeRemover } from '../remocao'
import { contarUso } from './contarUso'

/** As fichas não mudam: a que aponta para um perfil que não existe conta como sem perfil. */
export default funcao({
  entrada: z.object({ perfilId: umId }),
  quem: ator => atorPode(ator, 'dpParametros'),
  async executar({ perfilId }, { banco, ator }) {
    // Stays undefined for an Admin, who skips the count, and for a profile nobody uses, because
    // the count has no entry for it. Both cases pass the refusal below.
    const uso = temPapel(ator, 'Admin') ? undefined : (await contarUso(banco, ator.orgId)).get(perfilId)
    const caminho = `orgs/${ator.orgId}/config/dp` as const
    return banco.transacao(async t => {
      // With nothing stored yet, the default profiles are the starting list, so removing one of
      // them stores the rest.
      const antes = registrosDe((await t.ler<ParametrosDoDp>(caminho))?.perfis ?? PARAMETROS_DO_DP_PADRAO.perfis)
      const perfil = antes.find(({ id }) => id === perfilId)
      if (!perfil) return { removido: false }
      if (uso) throw new ErroDaNuvem('permission-denied', recusaDeRemover(nomeDoPerfil(perfil), uso))
      const perfis = antes.filter(({ id }) => id !== perfilId)
      t.mesclar(caminho, { perfis })
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'config',
        docId: 'dp',
        antes: { perfis: antes },
        depois: { perfis },
      })
      return { removido: true }
    })
  },
})
