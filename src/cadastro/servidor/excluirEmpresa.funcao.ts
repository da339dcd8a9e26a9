/*
 * Deletes a company that no record points to, and looks for such records twice: first a search
 * that can name them in the refusal, then a test inside the transaction that deletes. The release
 * of the reserved keys, the deletion and the trail entry share that transaction, so they happen
 * together or not at all.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { soltarChaves } from '@/data/servidor/soltarChaves'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeMexerNasEmpresas } from '../empresas/direitos'
import type { Empresa } from '../tipos'
import { registrosLigados, temRegistroLigado } from './registrosLigados'

/** Apaga a empresa em nome de quem nada foi feito. */
export default funcao({
  entrada: z.object({ empresaId: umId }),
  quem: ator => podeMexerNasEmpresas(ator, 'excluir'),
  async executar({ empresaId }, contexto): Promise<void> {
    const { ator, banco } = contexto
    const { orgId } = ator
    await conferirLimites(contexto, { empresa: empresaId })
    const usada = (registros: string) =>
      recusa(`Esta empresa não pode ser excluída: há registros em nome dela${registros}.`)
    const registros = await registrosLigados(contexto, 'empresaId', empresaId)
    if (registros) throw usada(` (${registros})`)
    await banco.transacao(async t => {
      const caminho = `orgs/${orgId}/empresas/${empresaId}` as const
      const empresa = await t.ler<Empresa>(caminho)
      if (!empresa) throw new ErroDaNuvem('not-found', 'Esta empresa não existe mais.')
      // A record may have been made in the company's name since the search above. This test yields
      // no summary, so the refusal goes out without the list in brackets.
      if (await temRegistroLigado(t, orgId, 'empresaId', empresaId)) throw usada('')
      await soltarChaves(t, orgId, 'empresas', empresa)
      t.apagar(caminho)
      anotarNaTrilha(t, ator, { acao: 'exclusao', colecao: 'empresas', docId: empresaId, antes: empresa, depois: null })
    })
  },
})
