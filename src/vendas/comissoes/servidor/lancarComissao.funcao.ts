/*
 * Launches one seller's commission for a month as an expense, creating it or updating the one
 * already there. The sales are read first; inside umaVez the accounts are read again, the
 * commission is worked out, and each obstacle ends in a refusal before anything is written. The
 * order matters: a held commission, a sale sitting in another account and an excluded expense are
 * all ruled out before the permission check and gravarDespesas.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ehDoFinanceiro } from '@/financeiro/direitos'
import { gravarDespesas } from '@/financeiro/servidor/gravarDespesas'
import { atorPode } from '@/sessao/permissoes/ator'
import { apurarComissoes, empresaDasVendas, outraContaComAVenda } from '../apurarComissoes'
import { regrasGerais } from '../comissoesDevidas'
import { despesaDaComissao } from '../despesaDaComissao'
import { REGRA_PADRAO } from '../regraEfetiva'
import { aoAlcance, lerContasDasComissoes, lerFontesDaComissao } from './lerComissoes'

const NADA_A_LANCAR =
  'Esta apuração fechou em zero ou negativa — não há despesa a lançar. Estorno se acerta na próxima competência positiva.'
const EXCLUIDA =
  'A despesa desta comissão foi excluída do Contas a Pagar. Restaure-a em "Lançamentos excluídos" e lance de novo.'

export default funcao({
  entrada: z.object({
    chave: z.string().max(100),
    vendedorId: z.string().min(1).max(300),
    mes: z.string().refine(ehMes),
  }),
  quem: ehDoFinanceiro,
  async executar({ chave, vendedorId, mes }, contexto) {
    const { banco, ator } = contexto
    const vendas = await lerFontesDaComissao(banco, ator.orgId)
    return contexto.umaVez(chave, async t => {
      // The accounts read through t replace those that came with the sales. A commission launched
      // by someone else in between is therefore seen by outraContaComAVenda, even though the sales
      // were read earlier.
      const fontes = { ...vendas, contas: await lerContasDasComissoes(t, ator.orgId) }
      const comissao = aoAlcance(apurarComissoes(fontes, mes), fontes, ator).find(uma => uma.vendedorId === vendedorId)
      // A seller whom aoAlcance leaves out is not found, and gets the same answer as a month that
      // closed at zero.
      if (!comissao || comissao.totalCentavos <= 0) throw recusa(NADA_A_LANCAR)
      recusarSe(comissao.presa && `A comissão deste mês ${comissao.presa}. O que veio depois entra no mês seguinte.`)
      const outra = outraContaComAVenda(comissao, fontes)?.comissao
      recusarSe(
        outra &&
          `Uma destas vendas ainda está na comissão de ${outra.vendedorNome} de ${mesBr(outra.competencia)}. Atualize ou exclua aquele lançamento primeiro.`,
      )
      const atual = fontes.contas.find(({ id }) => id === comissao.despesaId)
      if (atual?.status === 'Cancelada') throw recusa(EXCLUIDA)
      const acao = atual ? 'editar' : 'inserir'
      if (!atorPode(ator, acao))
        throw new ErroDaNuvem('permission-denied', `Seu acesso não permite ${acao} lançamentos.`)
      // The day comes from the seller's general rule, not from a contract's own one; a missing or
      // zero day falls back to the default.
      const diaDePagamento = regrasGerais(fontes.regras).get(vendedorId)?.diaDePagamento || REGRA_PADRAO.diaDePagamento
      const despesa = despesaDaComissao(comissao, { mes, diaDePagamento, existe: !!atual })
      // A empresa de quando as vendas eram de uma só não fica com as das outras; a que o financeiro escolheu, sim.
      const daVez = atual?.comissao && empresaDasVendas(atual.comissao.itens, mapaPorId(fontes.contratos))
      // despesaDaComissao omits an empty empresaId, so an edit would leave the old one standing.
      // If the stored items all pointed to 'e1' and the expense says 'e1', it is cleared with '';
      // if it says something else, it is left alone.
      if (!comissao.empresaId && daVez && daVez === atual.empresaId) despesa.campos.empresaId = ''
      // One expense is sent, so the first refusal is the only one to look for. It is thrown inside
      // umaVez, so the call fails instead of reporting a launch.
      recusarSe((await gravarDespesas(t, ator, [despesa])).recusas[0]?.erro)
      return { totalCentavos: comissao.totalCentavos, atualizada: !!atual }
    })
  },
})
