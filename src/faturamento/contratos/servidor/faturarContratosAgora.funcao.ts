/*
 * Lets someone in charge of billing, who may also insert, bill last month on demand for the
 * contracts within their reach.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDoFaturamento } from '../../direitos'
import { faturarContratos } from './faturarContratos'

export default funcao({
  entrada: z.object({}),
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'inserir'),
  async executar(_, { banco, ator }) {
    // On 2024-03-15 the slice gives '2024-03', so the month billed is '2024-02'.
    const { criadas, mesFechado } = await faturarContratos(banco, ator.orgId, mesAnterior(hoje().slice(0, 7)), ator)
    recusarSe(mesFechado)
    return { criadas }
  },
})
