/*
 * Shows a collapsible notice about the maximum weekly working hours. One summary, computed from
 * the allocations and the day received, decides whether it appears and supplies the date, the
 * limit, the number of people above it and the largest excess. The explanation around those values
 * is fixed text, including the 210 and 220 divisors, so a change in the summary does not reach
 * them.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { resumoDaJornadaLegal } from '@/escalas/conferir/resumoDaJornadaLegal'
import type { Lotacao } from '@/escalas/tipos'

export function AvisoDoLimiteSemanal({ lotacoes, hoje }: { lotacoes: readonly Lotacao[]; hoje: Dia }) {
  const limite = resumoDaJornadaLegal(lotacoes, hoje)
  // Leaves before the date is formatted, so nothing is drawn, not even an empty box, when the
  // summary says there is nothing to show.
  if (!limite.mostrar) return null
  // `jaValendo` only changes the wording of the title, from a coming change to one in force.
  // `limiteDiarioMin` is in minutes and may be null; the comparison with the daily limit is then
  // dropped from the sentence.
  const { jaValendo, limiteSemanalHoras: horas, limiteDiarioMin } = limite
  const dia = diaBr(limite.vigenteDe)
  return (
    <AlertaRecolhivel
      titulo={
        jaValendo
          ? `Desde ${dia} a jornada máxima é de ${horas} horas por semana`
          : `A partir de ${dia} a jornada máxima cai para ${horas} horas por semana`
      }
    >
      <div className="space-y-2 text-sm">
        <p>
          {pluralizar(limite.pessoasAcima, 'pessoa tem', 'pessoas têm')} escala cadastrada acima do limite (até{' '}
          {limite.maiorExcessoMin} min a mais por dia
          {limiteDiarioMin !== null && `, contra ${duracaoEmHoras(limiteDiarioMin)} por dia no 5x2`}).
        </p>
        <p>
          <b>O que muda sozinho:</b> o valor da hora (hora extra e adicional noturno) passa a usar o divisor legal do
          dia — 210 no lugar de 220 (Decreto 13.173/2026, art. 5º). O salário não muda; a hora vale mais. Quem tem um
          divisor melhor na convenção continua com ele.
        </p>
        <p>
          <b>O que não muda sozinho:</b> o horário. A escala continua como foi cadastrada até alguém trocá-la, e o que
          passar do limite é hora extra pela lei. <b>O que fazer:</b> em{' '}
          <LinkDeRota to="/app/escalas">Escalas</LinkDeRota>, no cartão "Ajustar as escalas ao limite", o sistema já
          montou o horário novo de cada grupo — você confere e aplica. Quem decide o novo horário é a empresa (ou a
          convenção coletiva).
          {limite.dataAConfirmar &&
            ' A data exata ainda está a confirmar com o contador: a emenda diz "2 meses após a publicação", sem regra de contagem.'}
        </p>
      </div>
    </AlertaRecolhivel>
  )
}
