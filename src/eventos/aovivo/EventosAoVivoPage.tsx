/*
 * Page that switches between three views: now, over a period, and by month. The chosen view and
 * period live in the screen filters as plain text, so each is checked against its list of options
 * before use and falls back to a default. The period is then worked out from the choice and the
 * current day. Only the selected view is mounted, so the readings of the other two do not run.
 */
import { useMemo } from 'react'
import { somarDias } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { PeriodoDeOpcoes } from '@/data/ui/listas/PeriodoRapido'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { normalizarPeriodoDosEventos } from '../noite/periodo'
import { AoVivoAgora } from './AoVivoAgora'
import { AoVivoNoPeriodo } from './AoVivoNoPeriodo'
import { AoVivoPorMes } from './AoVivoPorMes'
import { type PeriodoDoPainel, periodoDoMes, ultimosDias } from './periodo'

const PERIODOS = [
  { valor: '30', rotulo: '30 dias' },
  { valor: '90', rotulo: '90 dias' },
  { valor: 'mes', rotulo: 'Este mês' },
  { valor: 'mesPassado', rotulo: 'Mês passado' },
  { valor: 'livre', rotulo: '📅 Escolher datas' },
] as const

/**
 * Derived from the options, so adding one to `PERIODOS` widens this type too.
 */
export type EscolhaDePeriodo = (typeof PERIODOS)[number]['valor']

/**
 * A new choice needs its own branch here: whatever is not caught falls through to the number
 * conversion at the end.
 */
function periodoDaEscolha(escolha: EscolhaDePeriodo, dia: string, livre: PeriodoDoPainel): PeriodoDoPainel {
  if (escolha === 'livre') return normalizarPeriodoDosEventos(livre)
  if (escolha === 'mes') return periodoDoMes(dia)
  // The day before the first of this month always lies in the previous one: 2025-03-20 becomes
  // 2025-03-01, then 2025-02-28, and the whole of February is taken. Only '30' and '90' reach
  // `Number`.
  return escolha === 'mesPassado'
    ? periodoDoMes(somarDias(`${dia.slice(0, 7)}-01`, -1))
    : ultimosDias(dia, Number(escolha))
}

const VISTAS = [
  { valor: 'agora', rotulo: 'Agora' },
  { valor: 'periodo', rotulo: 'No período' },
  { valor: 'meses', rotulo: 'Por mês' },
] as const

export function EventosAoVivoPage() {
  const hoje = useHoje()
  const veValores = usePodeVerValores()
  const [filtros, mudar] = useFiltrosDaTela({ vista: 'agora', periodo: '30', de: '', ate: '' })
  const { de, ate } = filtros
  // An unknown value in the filters becomes '30' instead of reaching the period calculation.
  const escolha = PERIODOS.find(({ valor }) => valor === filtros.periodo)?.valor ?? '30'
  // The monthly view is all billing and profit, so it is removed for those who may not see money.
  // The lookup on the next line uses this reduced list, so asking for 'meses' through the filters
  // lands on 'agora' as well.
  const vistas = veValores ? VISTAS : VISTAS.filter(({ valor }) => valor !== 'meses')
  const vista = vistas.find(({ valor }) => valor === filtros.vista)?.valor ?? 'agora'
  // Depends on the two dates and not on the filters object, so the period keeps its identity while
  // neither the dates, the choice nor the day change.
  const periodo = useMemo(() => periodoDaEscolha(escolha, hoje, { de, ate }), [escolha, hoje, de, ate])
  return (
    <Pagina>
      <TituloDaPagina subtitulo="O que acontece esta noite, e como foram as outras." />
      <Segmentos rotulo="O que ver" valor={vista} opcoes={vistas} aoMudar={nova => mudar({ vista: nova })} />
      {vista === 'periodo' && (
        <PeriodoDeOpcoes
          valor={escolha}
          opcoes={PERIODOS}
          aoMudar={novo => mudar({ periodo: novo })}
          porDatas={{ opcao: 'livre', dias: { de, ate }, aoMudar: mudar }}
        />
      )}
      {vista === 'agora' && <AoVivoAgora />}
      {vista === 'periodo' &&
        (periodo.de && periodo.ate ? <AoVivoNoPeriodo periodo={periodo} /> : <Vazio titulo="Escolha as duas datas." />)}
      {vista === 'meses' && <AoVivoPorMes />}
    </Pagina>
  )
}
