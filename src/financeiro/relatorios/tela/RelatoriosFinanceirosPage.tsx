/*
 * Hosts the four reports under one page and keeps the tab in the URL and the filters in the page,
 * so changing tabs does not discard the choices. The order is fixed: the chosen filters decide
 * what is loaded, the loaded data tells the selected company, and only then are the complete
 * filters put together for the tab.
 */
import { type ComponentType, useMemo } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { AbaDaCurvaAbc } from './AbaDaCurvaAbc'
import { AbaDoExtrato } from './AbaDoExtrato'
import { AbaDosPrazos } from './AbaDosPrazos'
import { AtalhosDaDreComparativa } from './AtalhosDaDreComparativa'
import { type Aba, filtrosIniciais, type PropsDaAba, titulosDaAba } from './filtros'
import { useDadosDosRelatorios } from './useDadosDosRelatorios'

const ABAS: { valor: Aba; rotulo: string; Conteudo: ComponentType<PropsDaAba> }[] = [
  { valor: 'prazos', rotulo: 'Prazos médios', Conteudo: AbaDosPrazos },
  { valor: 'abc', rotulo: 'Curva ABC', Conteudo: AbaDaCurvaAbc },
  { valor: 'dre', rotulo: 'DRE comparativa', Conteudo: AtalhosDaDreComparativa },
  { valor: 'extrato', rotulo: 'Extrato', Conteudo: AbaDoExtrato },
]

export function RelatoriosFinanceirosPage() {
  const [parametros, trocar] = useParametrosDaUrl()
  // A missing or unknown `aba` falls back to the first entry, so the order of ABAS also sets the
  // default tab.
  const { valor: aba, Conteudo } = ABAS.find(({ valor }) => valor === parametros.get('aba')) ?? ABAS[0]!
  const hoje = diaDeHoje()
  const [escolhidos, mudar] = useFiltrosDaTela(filtrosIniciais(hoje))
  const dados = useDadosDosRelatorios(titulosDaAba(aba, escolhidos, hoje))
  const empresaId = dados.empresaSelecionada
  // Memoized because the tabs use `filtros` as a memo dependency; a new object per render would
  // redo their calculations.
  const filtros = useMemo(() => ({ ...escolhidos, hoje, empresaId }), [escolhidos, hoje, empresaId])
  // Switching tabs replaces the history entry, so the back button leaves the page instead of
  // walking through tabs.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Relatórios financeiros"
        subtitulo="Prazos médios, curva ABC, DRE comparativa e extrato do cliente ou do fornecedor — com filtros, para imprimir e mandar por e-mail."
      />
      <AvisoSemEmpresa faturas={dados.faturas} despesas={dados.despesas} contratos={dados.contratos} />
      <Segmentos
        rotulo="Relatório"
        valor={aba}
        opcoes={ABAS}
        aoMudar={nova => trocar(comParametros({ aba: nova }), { replace: true })}
      />
      <Conteudo dados={dados} filtros={filtros} mudar={mudar} />
    </Pagina>
  )
}
