/*
 * Ranks the clients with overdue invoices, showing what each owes, over how many invoices and how
 * old the oldest is. vencidoPorCliente builds the groups from the cash invoices, and names come
 * from the two client registries merged. The card waits for the cash entries and the event
 * clients, and hides when nobody owes.
 */
import { PhoneCall } from 'lucide-react'
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { atalhoDoReceber, notaDosEventos } from './notaDosEventos'
import { useLancamentosDoCaixa } from './useLancamentosDoCaixa'
import { vencidoPorCliente } from './vencidoPorCliente'

/**
 * Compared with a strict greater-than: 30 days of delay keeps the attention tone, and 31 turns the
 * row red.
 */
const MUITO_TEMPO = 30

export function CartaoQuemCobrar() {
  const { hoje, clientes } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  // faturas gives the amounts and the rows; receber is used for the footer note and for choosing
  // the link.
  const { faturas, receber } = lancamentos
  const contratantes = useColecaoConferida('eventos_clientes')
  // Event clients are part of the state because a debtor may exist just in that registry, and
  // would otherwise show up as unregistered while it loads.
  const leitura = estadoDasLeituras(lancamentos, contratantes)
  // Grouping is repeated when the invoices or the day change, not at every render.
  const devem = useMemo(() => vencidoPorCliente(faturas, hoje), [faturas, hoje])
  const janela = useJanelaDaLista(devem.length)
  if (leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo="Quem cobrar"
        icone={<PhoneCall />}
        leitura={leitura}
        motivo="não consegui ler as faturas agora"
      />
    )
  if (!devem.length) return null
  // Também quem contrata noites de evento, que tem um cadastro só dele.
  const clienteDe = mapaPorId<{ id: string; nome: string }>([...contratantes.data, ...(clientes ?? [])])
  // Adds up all the debtors, including those outside the visible window, so the title does not
  // change with the page.
  const total = devem.reduce((soma, { vencidoCentavos }) => soma + vencidoCentavos, 0)
  // clienteId is the row key, so the grouping must give one row per client. An id in neither
  // registry still gets a row, under a fallback name.
  return (
    <MolduraDoCartao
      titulo={`Quem cobrar · ${formatarCentavos(total)} vencido`}
      icone={<PhoneCall />}
      tom="atencao"
      rodape={`${pluralizar(devem.length, 'cliente', 'clientes')} · do maior vencido para o menor · valor líquido · previstas (não emitidas) fora${notaDosEventos(receber.vencido.itens)}`}
      atalho={atalhoDoReceber(receber.vencido.itens, 'abrir a cobrança')}
    >
      {devem
        .slice(janela.inicio, janela.fim)
        .map(({ clienteId, vencidoCentavos, faturas: quantas, maiorAtrasoDias }) => (
          <LinhaDoCartao key={clienteId} tom={maiorAtrasoDias > MUITO_TEMPO ? 'ruim' : 'atencao'}>
            <b>{clienteDe.get(clienteId)?.nome ?? 'Cliente sem cadastro'}</b>
            <TextoApagado> — </TextoApagado>
            <b>{formatarCentavos(vencidoCentavos)}</b>
            <TextoApagado>
              {' '}
              · {pluralizar(quantas, 'fatura', 'faturas')}, a mais antiga há{' '}
              {pluralizar(maiorAtrasoDias, 'dia', 'dias')}
            </TextoApagado>
          </LinhaDoCartao>
        ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
