/*
 * Hosts the schedule reports under one selector and keeps the choice in the URL. The period and
 * the recorte live here, above the views, so switching reports keeps both. Report views receive
 * the period; the printable papers work by month and get their own starting value.
 */
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDoAtalhoDeMes, periodoValido } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { CoberturaPorPosto } from './CoberturaPorPosto'
import { Liberacoes } from './Liberacoes'
import { PapeisDaEscala } from './PapeisDaEscala'
import { QuemMaisCobre } from './QuemMaisCobre'
import { TrocasDeFolga } from './TrocasDeFolga'
import { useRecorte } from './useRecorte'

/**
 * The order here is the order of the selector, and the first entry is the fallback. A null Vista
 * marks the entry that takes no period.
 */
const VISTAS = [
  { valor: 'cobertura', rotulo: 'Cobertura por posto', Vista: CoberturaPorPosto },
  { valor: 'pessoas', rotulo: 'Quem mais cobre', Vista: QuemMaisCobre },
  { valor: 'trocas', rotulo: 'Trocas de folga', Vista: TrocasDeFolga },
  { valor: 'liberacoes', rotulo: 'Liberações', Vista: Liberacoes },
  { valor: 'papeis', rotulo: 'Papéis da escala', Vista: null },
]

export function RelatoriosDaEscalaPage() {
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const [periodo, setPeriodo] = useFiltrosDaTela(periodoDoAtalhoDeMes('este-mes'))
  const recorte = useRecorte()
  // A missing or unknown ver opens the first view. Choosing another replaces the history entry, so
  // going back leaves the page instead of stepping through reports.
  const { valor, Vista } = VISTAS.find(vista => vista.valor === parametros.get('ver')) ?? VISTAS[0]!
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Relatórios da escala"
        subtitulo="Onde foi preciso cobrir, quem cobriu, o que se trocou e que travas foram liberadas."
      />
      <Segmentos
        rotulo="Relatório"
        valor={valor}
        opcoes={VISTAS}
        aoMudar={ver => trocarParametros(comParametros({ ver }), { replace: true })}
      />
      {Vista ? (
        <>
          <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
          {periodoValido(periodo) && <Vista periodo={periodo} recorte={recorte} />}
        </>
      ) : (
        <PapeisDaEscala recorte={recorte} mesInicial={parametros.get('mes')} />
      )}
    </Pagina>
  )
}
