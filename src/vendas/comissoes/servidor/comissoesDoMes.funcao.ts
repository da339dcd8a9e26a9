import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ehDoFinanceiro } from '@/financeiro/direitos'
import { apurarComissoes, comissoesPorLancar } from '../apurarComissoes'
import { regrasDosContratos } from '../comissoesDevidas'
import { aoAlcance, lerFontesDaComissao } from './lerComissoes'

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
    // O mês que corre ainda não ficou para trás, ainda que se abra o seguinte.
    const [ate = mes] = [mes, hoje().slice(0, 7)].sort()
    const todas = apurarComissoes(fontes, mes)
    const comissoes = aoAlcance(todas, fontes, ator)
    return {
      comissoes,
      /** De quantas pessoas não se diz nada: parte dos contratos delas é de outros, e o total seria outro. */
      foraDoAcesso: todas.length - comissoes.length,
      porLancar: aoAlcance(comissoesPorLancar(fontes, ate), fontes, ator).map(({ itens: _, ...comissao }) => comissao),
      semRegra: semRegra(fontes),
    }
  },
})
