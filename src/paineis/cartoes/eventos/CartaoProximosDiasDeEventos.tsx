/*
 * Shows the coming week as one bar per day, sized by the places its events need and coloured by
 * how far they are filled. The agenda hook brings events and attendance, the day grouping turns
 * them into rows, and the number of places still empty is added to each row before the frame and
 * the bars read it. Nothing is rendered for someone without access or for a week without events.
 */
import { CalendarRange } from 'lucide-react'
import { diaDaSemana, somarDias } from '@/data/calendario/dias'
import { DIAS_CURTOS, diaEMes } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { agendaDosProximosDias } from '@/eventos/aovivo/eventoAoVivo'
import { eventoCobertura } from '@/eventos/noite/equipe'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { EmPaginas } from '../../quadro/moldura/EmPaginas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useAgendaDeEventos } from './useAgendaDeEventos'

const TITULO = 'Próximos 7 dias de eventos'
const DIAS = 7

export function CartaoProximosDiasDeEventos() {
  const { estilo, hoje, agora } = usePainel()
  // Both ends of the range are read, hence the minus one: from 2026-03-09 the last day is
  // 2026-03-15, seven days counting today.
  const { eventos, presencas, foraDoAlcance, leitura, motivo } = useAgendaDeEventos(hoje, somarDias(hoje, DIAS - 1))
  // Tested before the reading state, because a refused read can carry an error too and would then
  // show as a failed card instead of no card.
  if (foraDoAlcance) return null
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<CalendarRange />} leitura={leitura} motivo={motivo} />
  const dias = agendaDosProximosDias(eventos, presencas, hoje, DIAS).map(dia => ({
    ...dia,
    faltam: somaDe(dia.eventos, evento => eventoCobertura(evento, agora).faltam),
  }))
  // Counts events, not rows: a day without events still has its row.
  const quantos = somaDe(dias, dia => dia.eventos.length)
  if (!quantos) return null
  const faltam = somaDe(dias, dia => dia.faltam)
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<CalendarRange />}
      tom={faltam ? 'atencao' : 'bom'}
      rodape={`${quantos} evento(s) na semana · ${faltam ? `${faltam} vaga(s) ainda sem ninguém` : 'toda vaga com gente escalada'}`}
      atalho={{ para: '/app/eventos', texto: 'abrir a agenda de eventos' }}
    >
      <EmPaginas itens={dias}>
        {aVista => (
          <BarrasHorizontais
            estilo={estilo}
            maximo={Math.max(1, ...dias.map(({ vagasTotal }) => vagasTotal))}
            formatar={vagas => pluralizar(vagas, 'vaga', 'vagas')}
            linhas={aVista.map(({ data, eventos: doDia, vagasTotal, faltam: semNinguem }) => {
              const rotulo = `${DIAS_CURTOS[diaDaSemana(data)]}, ${diaEMes(data)}`
              // This case has to come first: a day without events has no empty places either and
              // would pass for a closed team.
              if (!doDia.length) return { rotulo, valor: vagasTotal, tom: 'neutro', apoio: 'sem evento' }
              if (!semNinguem) return { rotulo, valor: vagasTotal, tom: 'bom', apoio: '· equipe fechada' }
              // With 10 places and 3 empty this gives 0.7, so the tone is chosen for 70. The floor
              // keeps 2 places with 3 missing at 0, and the test on vagasTotal avoids dividing by
              // zero.
              const cobertas = vagasTotal ? Math.max(0, vagasTotal - semNinguem) / vagasTotal : 0
              return {
                rotulo,
                valor: vagasTotal,
                tom: tomDoPercentual(cobertas * 100),
                apoio: `· faltam ${semNinguem}`,
              }
            })}
          />
        )}
      </EmPaginas>
    </MolduraDoCartao>
  )
}
