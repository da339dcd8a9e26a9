/*
 * Shows three indicators for the panel's month of events: nights held, daily shifts and revenue,
 * compared with the preceding period. A single agenda read covers both periods, and the same
 * summary function is run over it twice with the same clock, so the two sides are measured alike.
 * The card is left out when the agenda is out of reach or the current month has no events.
 */
import { CalendarCheck } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { dinheiroCurto, resumoDosEventos, variacaoPct } from '@/eventos/aovivo/bi'
import { periodoAnterior, periodoDoMes } from '@/eventos/aovivo/periodo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useAgendaDeEventos } from './useAgendaDeEventos'

const TITULO = 'O mês de eventos'

/**
 * Turns two totals into a caption and a tone. A rounded change of 12 reads "+12% sobre o período
 * anterior" and is 'bom'; -12 reads "−12%" and is 'atencao'.
 */
function comparacao(atual: number, anterior: number): { apoio: string; tom: TomDoGrafico } {
  const pct = variacaoPct(atual, anterior)
  // null means no percentage could be worked out, which must stay apart from a change of zero.
  if (pct === null) return { apoio: 'sem período anterior para comparar', tom: 'neutro' }
  const inteiro = Math.round(pct)
  // Tested after rounding: a change of 0.4 or -0.4 becomes zero and reads as equal, instead of
  // "+0%" or "−0%".
  if (!inteiro) return { apoio: 'igual ao período anterior', tom: 'neutro' }
  return {
    apoio: `${inteiro > 0 ? '+' : '−'}${Math.abs(inteiro)}% sobre o período anterior`,
    tom: inteiro > 0 ? 'bom' : 'atencao',
  }
}

export function CartaoMesDeEventos() {
  const { modo, estilo, hoje, agora } = usePainel()
  const mes = periodoDoMes(hoje)
  const antes = periodoAnterior(mes)
  // Reads from the start of the previous period to the end of the month, so the comparison needs
  // no second read.
  const { eventos, presencas, foraDoAlcance, leitura, motivo } = useAgendaDeEventos(antes.de, mes.ate, {
    comDinheiro: true,
  })
  if (foraDoAlcance) return null
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<CalendarCheck />} leitura={leitura} motivo={motivo} />
  const relogio = { hojeISO: hoje, agoraHHMM: horaDoInstante(agora) }
  const resumo = resumoDosEventos(eventos, presencas, mes, relogio)
  const deAntes = resumoDosEventos(eventos, presencas, antes, relogio)
  const { eventosRealizados, eventosPrevistos, diarias, receita, pessoasUnicas, noitesSemPreco, custoSemPreco } = resumo
  // Only the current month decides; events in the previous period alone don't bring the card up.
  if (!resumo.eventos) return null
  // Nights without a price bring cost but no revenue, so the footer gives their number and cost
  // apart, to keep them from being read as a loss.
  const semPreco = noitesSemPreco
    ? ` · ${noitesSemPreco} noite(s) sem preço cadastrado (${dinheiroCurto(custoSemPreco)} de custo) — falta cadastrar, não é prejuízo`
    : ''
  // While the month still has events ahead, the first indicator shows how many remain instead of a
  // comparison, because a partial month against a full one would mislead. It takes only the
  // caption from comparacao, so it gets no tone.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<CalendarCheck />}
      rodape={`${diaEMes(mes.de)} a ${diaEMes(mes.ate)} · ${diarias} diária(s) de ${pessoasUnicas} prestador(es)${semPreco}`}
      atalho={{ para: '/app/eventos-aovivo', texto: 'abrir a gestão de eventos' }}
    >
      <div className={modo === 'tv' ? 'grid grid-cols-3 gap-4' : 'grid gap-3 sm:grid-cols-3'}>
        <CartaoDeIndicador
          estilo={estilo}
          valor={eventosRealizados}
          rotulo="Noites realizadas"
          apoio={
            eventosPrevistos
              ? `${eventosPrevistos} ainda vêm neste mês`
              : comparacao(eventosRealizados, deAntes.eventosRealizados).apoio
          }
        />
        <CartaoDeIndicador estilo={estilo} valor={diarias} rotulo="Diárias" {...comparacao(diarias, deAntes.diarias)} />
        <CartaoDeIndicador
          estilo={estilo}
          valor={dinheiroCurto(receita)}
          rotulo="Faturamento"
          {...comparacao(receita, deAntes.receita)}
        />
      </div>
    </MolduraDoCartao>
  )
}
