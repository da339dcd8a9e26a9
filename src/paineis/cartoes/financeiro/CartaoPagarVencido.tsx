/*
 * Lists the overdue bills to pay, with their count and total in the title and the days of delay on
 * each row. The data comes from the pagar.vencido part of useLancamentosDoCaixa, already in
 * display order. A pending or failed read shows the unread card, and an empty list hides the card.
 */
import { TriangleAlert } from 'lucide-react'
import { diasEntre } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { vencidoDesde } from './lancamentos'
import { notaDosEventos } from './notaDosEventos'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'

export function CartaoPagarVencido() {
  const { hoje } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  const { itens, quantos, totalCentavos } = lancamentos.pagar.vencido
  // The window is sized by quantos but cuts itens, so both must count the same rows. It runs
  // before the returns because it is a hook.
  const janela = useJanelaDaLista(quantos)
  // This check comes before the zero check, otherwise a failed read with no rows would look like
  // having nothing overdue.
  if (lancamentos.erro || lancamentos.carregando)
    return (
      <CartaoSemLeitura
        titulo="Conta a pagar vencida"
        icone={<TriangleAlert />}
        leitura={lancamentos}
        motivo="não consegui ler as despesas agora"
      />
    )
  if (!quantos) return null
  // Count and total describe the whole list, not the visible slice. A delay that diasEntre cannot
  // work out is shown as 0 days.
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(quantos, 'conta a pagar vencida', 'contas a pagar vencidas')} · ${formatarCentavos(totalCentavos)}`}
      icone={<TriangleAlert />}
      tom="ruim"
      rodape={`a mais antiga primeiro · ${TODOS_OS_ABERTOS}${notaDosEventos(itens)}`}
      atalho={{ para: '/app/despesas?f=vencidas', texto: 'abrir contas a pagar' }}
    >
      {itens.slice(janela.inicio, janela.fim).map(movimento => (
        <LinhaDoCartao key={movimento.id} tom="ruim">
          <b>{movimento.descricao}</b>
          <TextoApagado> — </TextoApagado>
          <b>{formatarCentavos(movimento.valorCentavos)}</b>
          <TextoApagado> · há {pluralizar(diasEntre(vencidoDesde(movimento), hoje) ?? 0, 'dia', 'dias')}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
