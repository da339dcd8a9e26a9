import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerContagens } from './lerContagens'

/** As da folha de um mês, ou todas as de uma pessoa, para quem não lê os motivos das ausências: decidem-nas, e não saem daqui. */
export default funcao({
  entrada: z.union([
    z.strictObject({ competencia: z.string().refine(ehMes) }),
    z.strictObject({ funcionarioId: umId }),
  ]),
  quem: ator => leColecaoInteira('escalas_zeradas', ator),
  async executar(pedido, { banco, ator }) {
    if ('funcionarioId' in pedido) await conferirLimites({ banco, ator }, { pessoa: pedido.funcionarioId })
    return lerContagens(banco, ator.orgId, pedido, leituraDe('escalas_zeradas').linhas(ator))
  },
})
