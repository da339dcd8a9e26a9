/*
 * Moves money between two accounts that are not cash registers, in one transaction. It loads both
 * accounts, checks the user's limits on both companies, and carries both balances to the day of
 * the transfer. The transfer is then registered, and the resulting balances are checked and saved.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { conferirTransferencia } from '../contas/conferirTransferencia'
import { type ContaFinanceira, ehCaixa } from '../contas/tipos'
import { lancaDespesas } from '../direitos'
import { comOSaldoDoDia, conferirDiaDoMovimento, registrarTransferencia } from './registrarTransferencia'

export default funcao({
  entrada: z.object({
    chave: z.string().max(100).optional(),
    deContaId: umId,
    paraContaId: umId,
    valorCentavos: z.number().int().max(1e13),
    em: z.string().refine(ehDiaIso),
    confirmouEntreEmpresas: z.boolean().default(false),
  }),
  quem: lancaDespesas,
  executar: ({ chave, deContaId, paraContaId, valorCentavos, em, confirmouEntreEmpresas }, contexto) =>
    contexto.umaVez(chave, async t => {
      const { ator } = contexto
      const caminho = (contaId: string) => `orgs/${ator.orgId}/contas_financeiras/${contaId}` as const
      const de = await t.ler<ContaFinanceira>(caminho(deContaId))
      const para = await t.ler<ContaFinanceira>(caminho(paraContaId))
      if (!de || !para) throw recusa('Conta não encontrada — a tela vai atualizar.')
      await conferirLimites(contexto, { empresa: [de.empresaId, para.empresaId] })
      // One register on either side is enough to refuse, because its balance comes from its own
      // lines and would not follow a transfer made here.
      if (ehCaixa(de) || ehCaixa(para))
        throw recusa('O dinheiro de um caixa sai por sangria e entra por suprimento: lance no próprio caixa.')
      await conferirDiaDoMovimento(t, ator, em)
      // Must come before the registration, or the new transfer could be counted once among the
      // movements and again by conferirTransferencia.
      const doDia = { de: await comOSaldoDoDia(t, ator, de, em), para: await comOSaldoDoDia(t, ator, para, em) }
      const registrada = await registrarTransferencia(
        t,
        ator,
        { origem: de, destino: para, confirmou: confirmouEntreEmpresas },
        { valorCentavos, em, descricao: `${de.apelido} → ${para.apelido}`, origem: 'contas', criadoPor: ator.nome },
      )
      const conferida = conferirTransferencia({ ...doDia, valorCentavos, em })
      // By now the transfer has been registered through t, so both steps must stay in the same
      // transaction for a refusal to discard it.
      if (!conferida.ok) throw recusa(conferida.erro)
      t.atualizar(caminho(de.id), { saldo: { ...conferida.saldoDe } })
      t.atualizar(caminho(para.id), { saldo: { ...conferida.saldoPara } })
      return { ...registrada, avisos: [...registrada.avisos, ...conferida.avisos] }
    }),
})
