import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Empresa } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { naMesa } from '../../eventos/servidor/mesa'
import { acompanhaAReinf } from '../direitos'
import type { PreviaComOCnpj } from '../tipos'
import { lerDoCnpj } from './lerDoCnpj'
import { lerPrevia } from './lerPrevia'

/**
 * A página não a monta sozinha: o RH não lê faturas, e quem cuida só de alguns clientes, ou só de uma filial, veria um mês
 * pela metade.
 */
export default funcao({
  entrada: z.object({ empresaId: umId, perApur: z.string().refine(ehMes) }),
  quem: acompanhaAReinf,
  async executar({ empresaId, perApur }, contexto): Promise<PreviaComOCnpj> {
    const { banco, ator } = contexto
    await conferirLimites(contexto, { empresa: empresaId })
    const empresa = await banco.ler<Empresa>(`orgs/${ator.orgId}/empresas/${empresaId}`)
    if (!empresa) throw recusa('Esta empresa não existe mais.')
    const baseLegal = await baseDoAmbiente(banco, ator.orgId)
    const previa = await lerPrevia(banco, ator.orgId, empresa, perApur, baseLegal)
    return { ...previa, doCnpj: await naMesa(contexto, mesa => lerDoCnpj(mesa, empresa, perApur, baseLegal)) }
  },
})
