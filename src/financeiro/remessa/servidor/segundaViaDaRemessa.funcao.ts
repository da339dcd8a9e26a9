/*
 * Returns a stored payment file for another download, after checking in one transaction that it
 * still matches the bills it pays. It reads the file, then its bills, then the suppliers, and
 * stops at the first mismatch with a refusal that tells the person what to do next. Nothing is
 * written.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { type Despesa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lancaDespesas } from '../../direitos'
import { fornecedorDaDespesa } from '../../fornecedores/fornecedorDaDespesa'
import type { Fornecedor } from '../../fornecedores/tipos'
import { saldoAPagar } from '../../saldoDaDespesa'
import { lerDespesas } from '../../servidor/gravarDespesas'
import { normalizarChaveDaRemessa } from '../pagamentos'
import { type ArquivoGuardado, caminhoDoArquivo } from './arquivoGuardado'

const GERE_OUTRO = 'Se ele não foi ao banco, tire as contas da remessa e gere outro.'

/** O mesmo arquivo, byte a byte, enquanto subi-lo não pagar nada duas vezes, nem a uma chave que já se corrigiu. */
export default funcao({
  entrada: z.object({ arquivoId: umId }),
  quem: lancaDespesas,
  executar: ({ arquivoId }, contexto) =>
    contexto.banco.transacao(async t => {
      const { orgId } = contexto.ator
      const arquivo = await t.ler<ArquivoGuardado>(caminhoDoArquivo(orgId, arquivoId))
      if (!arquivo) throw recusa(`Este arquivo não está guardado. ${GERE_OUTRO}`)
      const { conteudo, nomeArquivo, dataPagamento, empresaId, despesasIds } = arquivo
      const despesas = [...(await lerDespesas(t, orgId, despesasIds)).values()]
      // Covers the company of the file and that of each bill, before any later refusal reveals the
      // state of those bills.
      await conferirLimites(contexto, { empresa: [empresaId, ...despesas.map(despesa => despesa.empresaId)] })
      // Both conditions matter: a bill may have moved to another file, or stayed in this one and
      // been partly paid. With 900_00 sent and 1 cent paid since, 899_99 is left and it fails.
      const comoSaiu = (despesa: Despesa) =>
        despesa.remessa?.arquivoId === arquivoId && saldoAPagar(despesa) === despesa.remessa.valorCentavos
      // Compares with the number of ids stored, so a bill that could not be read also blocks the
      // download.
      if (despesas.filter(comoSaiu).length < despesasIds.length)
        throw recusa(`Alguma conta deste arquivo já foi paga ou saiu da remessa: ele a pagaria de novo. ${GERE_OUTRO}`)
      const fornecedores = await t.buscar<Fornecedor>(`orgs/${orgId}/fornecedores`)
      // The current key is normalized first, so it is compared in the form the bill keeps and not
      // as it was typed.
      const outraChave = despesas.find(
        despesa =>
          normalizarChaveDaRemessa(fornecedorDaDespesa(despesa, fornecedores)?.chavePix) !== despesa.remessa?.chavePix,
      )
      if (outraChave)
        throw recusa(
          `A chave Pix de ${outraChave.fornecedorNome || nomeDaDespesa(outraChave)} já não é a deste arquivo. ${GERE_OUTRO}`,
        )
      // The payment day itself still passes; only earlier days are refused.
      if (dataPagamento < hoje()) throw recusa(`O dia do pagamento deste arquivo já passou. ${GERE_OUTRO}`)
      return { conteudo, nomeArquivo }
    }),
})
