import { agruparPor } from '@/data/empresa/agruparPor'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import type { ContaFinanceira } from '../../../contas/tipos'
import type { MarcasDaConciliacao } from '../../tipos'
import { carimbosDoTitulo } from '../carimbos'
import { linhaReaberta } from '../linha'
import { recalcularSessao } from '../sessao'
import type { LinhaDoExtrato, SessaoDeConciliacao } from '../tipos'
import { lerLotes, salvarSessao } from './mesa'

/**
 * Desfeitas as baixas de um título fora da conciliação, as linhas que só ele explicava voltam à fila: numa já concluída ninguém as
 * veria, e a conta em aberto se pagaria outra vez. Cada uma volta numa fila só, ainda que vários extratos a tenham trazido.
 */
export async function reabrirLinhasDe(mesa: MesaDeAlguem, titulo: MarcasDaConciliacao & { id: string }): Promise<void> {
  const { t, raiz, agora, ator } = mesa
  const ato = { porNome: ator.nome, porUid: ator.uid, em: agora }
  const soDele = ({ estado, feito }: LinhaDoExtrato) =>
    estado !== 'pendente' && feito?.titulos.length === 1 && !feito.titulosOmitidos && feito.titulos[0]!.id === titulo.id
  for (const [contaId, carimbos] of agruparPor(carimbosDoTitulo(titulo), um => um.contaId ?? '')) {
    const conta = contaId && (await t.ler<ContaFinanceira>(`${raiz}/contas_financeiras/${contaId}`))
    if (!conta) continue
    const porVoltar = new Set(carimbos.map(({ fitid, em }) => `${fitid}@${em}`))
    const dias = carimbos.map(({ em }) => em)
    const daConta = await t.buscar<SessaoDeConciliacao>(`${raiz}/conciliacoes`, {
      filtros: [['contaId', '==', contaId]],
    })
    const vivas = daConta.filter(
      ({ estado, de, ate }) => estado !== 'encerrada' && dias.some(dia => (de ?? '') <= dia && dia <= (ate ?? '')),
    )
    // A fila aberta primeiro, e depois a última em que se mexeu.
    vivas.sort(
      (a, b) =>
        Number(b.id === conta.conciliacaoAbertaId) - Number(a.id === conta.conciliacaoAbertaId) ||
        b.ultimaAcaoEm.localeCompare(a.ultimaAcaoEm),
    )
    for (const sessao of vivas) {
      const volta = (linha: LinhaDoExtrato) => soDele(linha) && porVoltar.delete(`${linha.fitid}@${linha.data}`)
      const mudados = (await lerLotes(mesa, sessao)).flatMap(lote => {
        const linhas = lote.linhas.map(uma =>
          volta(uma) ? linhaReaberta(uma, ato, 'a baixa foi desfeita em outra tela') : uma,
        )
        return linhas.some((uma, i) => uma !== lote.linhas[i]) ? [{ ...lote, linhas }] : []
      })
      if (mudados.length) salvarSessao(mesa, conta, recalcularSessao(sessao, mudados, ato).cabecalho, mudados)
    }
  }
}
