import { agruparPor } from '@/data/empresa/agruparPor'
import type { MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import type { ContaFinanceira } from '../../../contas/tipos'
import { carimbosDaConta, carimbosDoTitulo, titulosDaLinha } from '../carimbos'
import { chaveDeProva, linhaReaberta } from '../linha'
import { recalcularSessao } from '../sessao'
import type { LinhaDoExtrato, SessaoDeConciliacao } from '../tipos'
import { type FilaLida, lerCarimbados, lerLotes, salvarSessao } from './mesa'

/** As filas da conta com linhas desses dias: a aberta primeiro, e depois a última em que se mexeu. */
async function lerFilasDosDias(mesa: MesaDeAlguem, conta: ContaFinanceira, dias: readonly string[]) {
  const daConta = await mesa.t.buscar<SessaoDeConciliacao>(`${mesa.raiz}/conciliacoes`, {
    filtros: [['contaId', '==', conta.id]],
  })
  const vivas = daConta
    .filter(
      ({ estado, de, ate }) => estado !== 'encerrada' && dias.some(dia => (de ?? '') <= dia && dia <= (ate ?? '')),
    )
    .sort(
      (a, b) =>
        Number(b.id === conta.conciliacaoAbertaId) - Number(a.id === conta.conciliacaoAbertaId) ||
        b.ultimaAcaoEm.localeCompare(a.ultimaAcaoEm),
    )
  return Promise.all(
    vivas.map(async (cabecalho): Promise<FilaLida> => ({ cabecalho, lotes: await lerLotes(mesa, cabecalho) })),
  )
}

/**
 * Desfeitas as baixas de um título fora da conciliação, as linhas que só ele explicava voltam à fila: numa já concluída ninguém as
 * veria, e a conta em aberto se pagaria outra vez. Cada uma pede-se numa fila só, ainda que vários extratos a tenham trazido.
 */
export async function reabrirLinhasDe(mesa: MesaDeAlguem, titulo: MarcasDaConciliacao & { id: string }): Promise<void> {
  const { t, raiz, agora, ator } = mesa
  const ato = { porNome: ator.nome, porUid: ator.uid, em: agora }
  const doTitulo = carimbosDoTitulo(titulo).filter(({ contaId }) => contaId)
  if (!doTitulo.length) return
  const diasDe = (carimbos: typeof doTitulo) => carimbos.map(({ em }) => em)
  const carimbados = await lerCarimbados(mesa, diasDe(doTitulo))
  for (const [contaId, daConta] of agruparPor(doTitulo, um => um.contaId!)) {
    const conta = await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${contaId}`)
    if (!conta) continue
    const carimbos = carimbosDaConta(carimbados, contaId)
    const filas = await lerFilasDosDias(mesa, conta, diasDe(daConta))
    const linhas = filas.flatMap(({ lotes }) => lotes.flatMap(lote => lote.linhas))
    const pedidas = new Set(linhas.filter(({ estado }) => estado === 'pendente').map(chaveDeProva))
    const volta = (linha: LinhaDoExtrato) => {
      const titulos = linha.estado === 'ignorada' ? [] : titulosDaLinha(carimbos, linha)
      const prova = chaveDeProva(linha)
      if (!titulos.length || titulos.some(({ id }) => id !== titulo.id) || pedidas.has(prova)) return false
      return pedidas.add(prova)
    }
    for (const { cabecalho, lotes } of filas) {
      const mudados = lotes.flatMap(lote => {
        const depois = lote.linhas.map(uma =>
          volta(uma) ? linhaReaberta(uma, ato, 'a baixa foi desfeita em outra tela') : uma,
        )
        return depois.some((uma, i) => uma !== lote.linhas[i]) ? [{ ...lote, linhas: depois }] : []
      })
      if (!mudados.length) continue
      const reaberta = recalcularSessao(cabecalho, mudados, ato).cabecalho
      salvarSessao(mesa, conta, reaberta, mudados)
      conta.conciliacaoAbertaId ||= reaberta.id
    }
  }
}
