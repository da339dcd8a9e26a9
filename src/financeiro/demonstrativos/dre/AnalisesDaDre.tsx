/*
 * Draws the income statement analyses for a range of months, from the consolidated summary to
 * margins and the comparison with contracts. `useAnalisesDaDre` takes the months and the registers
 * and returns the analyses, the titles, the event warnings and the reading state. Nothing that
 * depends on the analyses is drawn or exported before they exist. Screen, spreadsheet, e-mail and
 * print all start from the same `analises.dre`.
 */
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavosCurto } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { veTodosOsLocais } from '@/sessao/permissoes/limites'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { papelDre } from '../../papeis/papelDre'
import { mesCurto } from '../../plano/tela/mesCurto'
import { EnviarRelatorioPorEmail } from '../enviar/EnviarRelatorioPorEmail'
import { Avisos, CaixaDoAviso } from '../quadro/CaixaDoAviso'
import { CamposDoPeriodo, FILA_DE_FILTROS } from '../quadro/camposDoFiltro'
import { useMesesDoEndereco } from '../quadro/useMesesDoEndereco'
import { gastoDoResumo } from '../resumos/montarDre'
import { BotaoDeImprimir, exportarPlanilha, SEM_DADOS_NO_PERIODO } from '../SaidasDoRelatorio'
import { useCadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { BlocoDoResumo } from './BlocoDoResumo'
import { ConfrontoDosContratos } from './ConfrontoDosContratos'
import { MargensDaDre } from './MargensDaDre'
import { OndeSeGasta } from './OndeSeGasta'
import { planilhaDaDre } from './planilhas'
import { useAnalisesDaDre } from './useAnalisesDaDre'

/**
 * Same order as `valores` in the chart below: gross revenue, spending, result. The numbers there
 * carry no names, so both lists must change together.
 */
const SERIES = [
  { nome: 'Receita', cor: PALETA_FINANCEIRA.receita },
  { nome: 'Custos e despesas', cor: PALETA_FINANCEIRA.gasto },
  { nome: 'Resultado', cor: PALETA_FINANCEIRA.resultado },
]

export function AnalisesDaDre() {
  const [meses, mudarPeriodo] = useMesesDoEndereco('dre')
  const cadastros = useCadastrosDosRelatorios()
  const { nomeDe, marca } = cadastros
  const { ator } = useAuth()
  // `analises` can be missing, so each use below is either behind a check or inside a function
  // whose button is disabled without it.
  const { analises, titulos, avisosDosEventos, leitura } = useAnalisesDaDre(meses, cadastros)
  const filtros = [`Competência: ${mesBr(meses.de)} a ${mesBr(meses.ate)}`, cadastros.textoDaEmpresa]
  const semFolha = analises?.estimativas.semFolha
  const saida = {
    // The `!` holds because `disabled` is true while `analises` is missing; loosening that
    // condition would let this run on nothing. The paper gets a copy of the statement with the
    // payroll warning first, then those of the events, then its own. An empty payroll warning
    // becomes an empty list, which `flat` removes.
    html: () =>
      papelDre({
        dre: { ...analises!.dre, avisos: [semFolha || [], avisosDosEventos, analises!.dre.avisos].flat() },
        // A post whose name is not found still gets a readable label on the paper.
        nomeDoPosto: id => nomeDe('posto', id) ?? 'posto',
        filtros,
        marca,
      }),
    disabled: !analises,
  }
  // The limited-access warning waits for `ator`, so it does not show before the user is known, and
  // it sits outside `AguardarLeitura` because it does not depend on the figures. On screen the
  // payroll warning has its own large box above the summary, so it is left out of the list passed
  // to `Avisos`. The contract comparison is given only the last month of the range: with January
  // to March chosen, it receives March.
  return (
    <>
      <div data-sem-aviso className={FILA_DE_FILTROS}>
        <CamposDoPeriodo periodo={meses} aoMudar={mudarPeriodo} />
        <div className="col-span-2 flex flex-wrap gap-2 sm:ml-auto">
          <BotaoDeExportar
            exportar={() => exportarPlanilha(planilhaDaDre(analises!.dre, nomeDe))}
            feito="DRE exportada!"
            vazio={SEM_DADOS_NO_PERIODO}
            disabled={!analises}
          />
          <EnviarRelatorioPorEmail relatorio="relatorio-dre" recorte={filtros} {...saida} />
          <BotaoDeImprimir {...saida} />
        </div>
      </div>
      {ator && !veTodosOsLocais(ator) && (
        <Aviso>
          Seu acesso vê só alguns postos: o custo dos outros aparece como estrutura, e as margens não são as da empresa.
        </Aviso>
      )}
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {analises && (
          <>
            <AvisoDeParteDosClientes />
            <AvisoSemEmpresa faturas={titulos.faturas} despesas={titulos.despesas} contratos={cadastros.contratos} />
            {semFolha && <CaixaDoAviso texto={semFolha} tamanho="grande" />}
            <BlocoDoResumo
              rotulo="consolidado"
              resumo={analises.dre}
              tributosCentavos={analises.estimativas.tributos.totalCentavos}
            />
            <Avisos
              periodo={meses}
              avisos={[avisosDosEventos, ...analises.dre.avisos, ...analises.estimativas.avisos].flat()}
            />
            <Cartao>
              <CartaoTitulo>Mês a mês</CartaoTitulo>
              <GraficoDeBarras
                series={SERIES}
                formatarY={formatarCentavosCurto}
                grupos={analises.mesAMes.map(mes => ({
                  rotulo: mesCurto(mes.competenciaDe),
                  valores: [mes.receitaBrutaCentavos, gastoDoResumo(mes), mes.resultadoCentavos],
                }))}
              />
            </Cartao>
            <OndeSeGasta dre={analises.dre} nomeDe={nomeDe} />
            <MargensDaDre analises={analises} cadastros={cadastros} filtros={filtros} />
            <ConfrontoDosContratos mes={meses.ate} cadastros={cadastros} {...analises.confronto} />
          </>
        )}
      </AguardarLeitura>
    </>
  )
}
