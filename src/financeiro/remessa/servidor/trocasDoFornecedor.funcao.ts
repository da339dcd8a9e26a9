/*
 * Looks up, as of today, the Pix key changes to warn about for one supplier, reading everything in
 * a single transaction.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeVerDadosBancarios } from '@/sessao/permissoes/direitos'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Fornecedor } from '../../fornecedores/tipos'
import { trocasDosFornecedores } from './avisosDeQuemRecebe'

/** Quem paga no aplicativo do banco copia a chave da ficha: é ali que ainda se evita pagar a outro. */
export default funcao({
  entrada: z.object({ fornecedorId: umId }),
  // Both rights are needed: seeing bank details is not enough for someone who can read only part
  // of the suppliers.
  quem: ator =>
    podeVerDadosBancarios(ator.role, ator.permissoes, ator.isSuperAdmin) && leColecaoInteira('fornecedores', ator),
  executar: ({ fornecedorId }, contexto) =>
    contexto.banco.transacao(async t => {
      const raiz = `orgs/${contexto.ator.orgId}`
      const fornecedor = await t.ler<Fornecedor>(`${raiz}/fornecedores/${fornecedorId}`)
      // An unknown supplier does not stop here: it reaches the limits check without a company.
      await conferirLimites(contexto, { empresa: fornecedor?.empresaId })
      return trocasDosFornecedores(t, raiz, [{ fornecedorId }], hoje())
    }),
})
