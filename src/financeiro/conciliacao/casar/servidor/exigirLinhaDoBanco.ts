import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { aprovacaoDaDespesa } from '../../../aprovar/aprovacaoPagamento'
import { lerRegrasDaAprovacao } from '../../../aprovar/servidor/regrasDeHoje'
import type { TransacaoSincronizada } from '../../../conectar/tipos'
import { recusaDosEncargos, textoDaEspera } from '../../../pagar/recusaDaBaixa'
import type { ExtratoImportado } from '../../tipos'
import { chaveDeProva } from '../linha'
import { recusarSe } from '../recusa'
import { ehDosEventos } from '../titulo'
import type { LinhaNaMesa } from './executarNaLinha'
import { relerOArquivo } from './extratos'

/** A linha que não está numa conciliação salva veio da página: procura-se onde o banco a pôs. */
async function veioDoBanco(mesa: LinhaNaMesa): Promise<boolean> {
  const { t, raiz, conta, linha, fila } = mesa
  if (fila) return true
  if (!conta) return false
  const daConta = ['contaId', '==', conta.id] as ['contaId', '==', string]
  const prova = chaveDeProva(linha)
  const sincronizadas = await t.buscar<TransacaoSincronizada>(`${raiz}/bancos_transacoes`, {
    filtros: [daConta, ['data', '==', linha.data]],
  })
  if (sincronizadas.some(uma => !uma.sumiuEm && chaveDeProva(uma) === prova)) return true
  const extratos = await t.buscar<ExtratoImportado>(`${raiz}/extratos_importados`, {
    filtros: [daConta, ['ate', '>=', linha.data]],
  })
  for (const { id, excluido } of extratos) {
    if (excluido) continue
    const lido = await relerOArquivo(mesa, { extratoId: id }).catch(() => null)
    if (lido?.transacoes.some(uma => chaveDeProva(uma) === prova)) return true
  }
  return false
}

/**
 * O que o banco já debitou baixa a conta, aprovada ou não; uma linha que só a página mostra seria pagá-la sem aprovação, ou com
 * juros que ninguém aprovou. `pagoDe`: o que de cada uma fica pago, quando pode passar do que se devia.
 */
export async function exigirLinhaDoBanco(
  mesa: LinhaNaMesa,
  todas: readonly Despesa[],
  pagoDe?: ReadonlyMap<string, number>,
): Promise<void> {
  const despesas = todas.filter(despesa => !ehDosEventos(despesa))
  // À mão, só o Admin dá uma diária por paga.
  recusarSe(
    despesas.length < todas.length &&
      !(await veioDoBanco(mesa)) &&
      'Uma diária só se baixa por uma linha de um extrato guardado, ou da ligação com o banco: importe o extrato desta conta e concilie por ele.',
  )
  if (!despesas.length) return
  const { t, contexto } = mesa
  const regras = await lerRegrasDaAprovacao(t, contexto.ator.orgId, despesas, contexto.ator)
  const pago = ({ id }: Despesa) => pagoDe?.get(id) ?? 0
  // Os juros da linha escrevem-se na primeira das contas que ela paga, e são de todas.
  const dobram = somaDe(despesas, pago) > 2 * somaDe(despesas, ({ valorCentavos }) => valorCentavos)
  const impedimento = despesas
    .map(despesa => {
      const aprovacao = aprovacaoDaDespesa(despesa, regras)
      return aprovacao.naFila
        ? textoDaEspera(aprovacao)
        : dobram && recusaDosEncargos(despesa, pago(despesa), regras.politica)
    })
    .find(Boolean)
  if (!impedimento || (await veioDoBanco(mesa))) return
  recusarSe(
    `${impedimento} Até lá, só a baixa uma linha de um extrato guardado, ou da ligação com o banco: importe o extrato desta conta e concilie por ele.`,
  )
}
