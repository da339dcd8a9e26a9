import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { ehDoFinanceiro } from '@/financeiro/direitos'
import { regrasDosContratos } from '../comissoesDevidas'
import { comissoesAoAlcance, lerFontesDaComissao } from './lerComissoes'

/** Quem vendeu um contrato e ainda não tem regra: nada se apura para essa pessoa. */
const semRegra = (fontes: Parameters<typeof regrasDosContratos>[0]): string[] => {
  const regras = [...regrasDosContratos(fontes).values()].filter(regra => regra?.id.startsWith('padrao-'))
  return [...new Set(regras.map(regra => regra!.vendedorNome))].sort()
}

export default funcao({
  entrada: z.object({ mes: z.string().refine(ehMes) }),
  quem: ehDoFinanceiro,
  async executar({ mes }, { banco, ator }) {
    const fontes = await lerFontesDaComissao(banco, ator.orgId)
    return { comissoes: comissoesAoAlcance(fontes, mes, ator), semRegra: semRegra(fontes) }
  },
})
