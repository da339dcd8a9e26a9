/*
 * Creates in a company's table the rows that linhasDoPadrao finds for it, starting from the
 * current month. A repeated call creates none when that list comes back empty.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { naTabelaDaEmpresa } from '@/convencoes/rubricas/servidor/tabelaDaEmpresa'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { linhasDoPadrao } from '../linhasDoPadrao'

export default acaoDoEsocial({
  entrada: z.object({ empresaId: umId }),
  executar: ({ empresaId }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, tabela => {
      const novas = linhasDoPadrao(tabela.empresa, tabela.linhas, hoje().slice(0, 7))
      // The row is created with no verba, and its result is then handed to moverVerba together
      // with the verba; the inner call has to run first.
      for (const { dados, ...nova } of novas)
        tabela.moverVerba(dados.verba, tabela.criar({ ...nova, dados: { ...dados, verba: null } }))
      return { criadas: novas.length }
    }),
})
