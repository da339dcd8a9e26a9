/*
 * Hands out the next file number for a CNPJ at a bank, inside a transaction, to someone who may
 * enter bills and whose limits reach the company that pays.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { cnpjValido } from '@/data/texto/documento'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lancaDespesas } from '../../direitos'
import { empresaQuePaga } from '../contaQuePaga'
import { proximoNsa } from './proximoNsa'

export default funcao({
  entrada: z.object({ cnpj: z.string().max(30).refine(cnpjValido), bancoCodigo: z.string().regex(/^\d{3}$/) }),
  quem: lancaDespesas,
  executar: (conta, contexto): Promise<{ nsa: number }> =>
    contexto.banco.transacao(async t => {
      const { orgId } = contexto.ator
      const empresas = await t.buscar<Empresa>(`orgs/${orgId}/empresas`)
      // Comes before the count, so a refusal here takes no number.
      await conferirLimites(contexto, { empresa: empresaQuePaga(conta, empresas)?.id })
      return { nsa: await proximoNsa(t, orgId, conta) }
    }),
})
