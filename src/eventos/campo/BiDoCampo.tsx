/*
 * Shows the owner two sets of money figures: the nights of a 30-day window ending today, and the
 * invoices with no date limit. Events and presences come from one hook, invoices from a collection
 * read in full. A single memo turns them into a summary of the nights and the invoice totals, and
 * the cards format both. Nothing shows as a figure until the two reads, merged into one state, let
 * the waiting wrapper through.
 */
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { resumoDosEventos } from '../aovivo/bi'
import { agoraDoPainel } from '../aovivo/periodo'
import { eventosFaturaveis, textoDoRecebidoEmParte, totaisDasFaturas } from '../faturas/fatura'
import { TODO_O_PERIODO } from '../noite/periodo'
import { useDadosDosEventos } from '../noite/useDadosDosEventos'

const DIAS = 30

/** Os números do dono, no celular: os mesmos do painel ao vivo e do financeiro. As faturas são todas, de qualquer data. */
export function BiDoCampo() {
  const hoje = useHoje()
  // Both ends count, so the start lies 29 days back: with today on the 30th, the window opens on
  // the 1st. The memo keeps the same object for the whole day; a fresh one on each render would
  // make the summary below run again each time.
  const periodo = useMemo(() => ({ de: somarDias(hoje, 1 - DIAS), ate: hoje }), [hoje])
  const { eventos, presencasIdx, leitura } = useDadosDosEventos(periodo)
  // The rest of the result is the read's state without its data, kept apart so it can be merged
  // with the events' state at the waiting wrapper.
  const { data: faturas, ...dasFaturas } = useCollection('eventos_faturas')
  const { resumo, totais } = useMemo(() => {
    // One entry per client, so two nights of the same client lead to one call below and aren't
    // billed twice. Nights without a client share the '' entry.
    const casas = new Set(eventos.map(({ clienteId }) => clienteId ?? ''))
    // The period given here adds no cut of its own: which nights can be billed depends on the
    // events read above.
    const faturaveis = [...casas].flatMap(id => eventosFaturaveis(eventos, presencasIdx, faturas, id, TODO_O_PERIODO))
    return {
      resumo: resumoDosEventos(eventos, presencasIdx, periodo, agoraDoPainel()),
      totais: totaisDasFaturas(faturas, faturaveis, hoje),
    }
  }, [eventos, presencasIdx, faturas, periodo, hoje])
  return (
    <AguardarLeitura leitura={estadoDasLeituras(leitura, dasFaturas)} oQue="os eventos">
      <div className="flex flex-col gap-3">
        <h2 className="text-sm text-slate-600">As noites dos últimos {DIAS} dias</h2>
        <Indicadores
          itens={[
            { rotulo: 'Receita', valor: formatarCentavos(resumo.receita), apoio: `${resumo.eventos} evento(s)` },
            {
              rotulo: 'Lucro',
              valor: formatarCentavos(resumo.margem),
              apoio: `${Math.round(resumo.margemPct)}% da receita`,
              tom: resumo.margem < 0 ? 'grave' : 'ok',
            },
            { rotulo: 'Por faturar', valor: formatarCentavos(totais.naoFaturado) },
          ]}
        />
        <h2 className="text-sm text-slate-600">As faturas, desde sempre</h2>
        <Indicadores
          itens={[
            { rotulo: 'Recebido', valor: formatarCentavos(totais.recebido), tom: 'ok' },
            {
              rotulo: 'Vencido',
              valor: formatarCentavos(totais.vencido),
              apoio: textoDoRecebidoEmParte(faturas, hoje, 'vencida'),
              tom: totais.vencido ? 'grave' : 'neutro',
            },
            {
              rotulo: 'A vencer',
              valor: formatarCentavos(totais.aVencer),
              apoio: textoDoRecebidoEmParte(faturas, hoje, 'emitida'),
            },
          ]}
        />
      </div>
    </AguardarLeitura>
  )
}
