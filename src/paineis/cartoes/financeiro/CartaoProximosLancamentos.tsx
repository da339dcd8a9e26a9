/*
 * Shows the coming days' entries as one bar per day, for money going out or coming in. A single
 * component does the work, and the two exported cards choose the side and the title. Totals come
 * from useLancamentosDoCaixa, and the days are split into pages.
 */
import { CalendarDays } from 'lucide-react'
import { diaDaSemana } from '@/data/calendario/dias'
import { DIAS_CURTOS, diaBr, diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { TODOS_OS_ABERTOS, useLancamentosDoCaixa } from './useLancamentosDoCaixa'

function CartaoProximosLancamentos({ lado, titulo }: { lado: 'pagar' | 'receber'; titulo: string }) {
  const { estilo } = usePainel()
  const lancamentos = useLancamentosDoCaixa()
  // Loading and failure are handled before the side is read, so an unfinished read is not taken
  // for a quiet week.
  if (lancamentos.erro || lancamentos.carregando)
    return (
      <CartaoSemLeitura
        titulo={titulo}
        icone={<CalendarDays />}
        leitura={lancamentos}
        motivo="não consegui ler os lançamentos agora"
      />
    )
  const { proximos, proximosQuantos, proximosTotalCentavos } = lancamentos[lado]
  if (!proximosQuantos) return null
  const quantos = pluralizar(proximosQuantos, 'lançamento', 'lançamentos')
  // proximos holds days, while proximosQuantos counts entries: three entries on one day make one
  // bar. The footer takes its end date from the last element, so the days must be ascending and
  // not empty when the count is above zero. The scale uses the days of every page, which keeps bar
  // lengths comparable when the page turns.
  return (
    <MolduraDoCartao
      titulo={`${titulo}: ${formatarCentavos(proximosTotalCentavos)}`}
      icone={<CalendarDays />}
      rodape={`${quantos} de amanhã a ${diaBr(proximos.at(-1)!.dia)} · hoje e vencidos ficam nos outros blocos · ${TODOS_OS_ABERTOS}`}
      atalho={{ para: '/app/tesouraria', texto: 'abrir o fluxo de caixa' }}
    >
      <EmPaginas itens={proximos}>
        {aVista => (
          <BarrasHorizontais
            estilo={estilo}
            maximo={Math.max(...proximos.map(({ totalCentavos }) => totalCentavos))}
            formatar={formatarCentavos}
            linhas={aVista.map(({ dia, totalCentavos, quantos: noDia }) => ({
              rotulo: `${DIAS_CURTOS[diaDaSemana(dia)]} ${diaEMes(dia)}`,
              valor: totalCentavos,
              apoio: noDia > 0 && `${noDia} lanç.`,
            }))}
          />
        )}
      </EmPaginas>
    </MolduraDoCartao>
  )
}

/**
 * The 7 in these titles is plain text. The range itself comes from the hook, so the two have to be
 * changed together.
 */
export const CartaoPagarNosProximosDias = () => (
  <CartaoProximosLancamentos lado="pagar" titulo="A pagar nos próximos 7 dias" />
)
export const CartaoReceberNosProximosDias = () => (
  <CartaoProximosLancamentos lado="receber" titulo="A receber nos próximos 7 dias" />
)
