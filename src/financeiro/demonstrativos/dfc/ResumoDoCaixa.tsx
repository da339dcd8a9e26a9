/*
 * Draws the cash report for a range of months: cards, a bar chart, a table by month, spending by
 * category and warnings. Titles of the period and titles from events are read apart, joined, cut
 * to the chosen company and summed by `montarDfc`. That one result feeds the screen, the
 * spreadsheet, the e-mail and the print, so their figures agree. Amounts stay in cents until they
 * are shown or exported.
 */
import { useMemo } from 'react'
import { mesesEntre } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { formatarCentavos, formatarCentavosCurto } from '@/data/texto/dinheiro'
import { ListaDeBarras } from '@/data/ui/graficos/barras'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras } from '@/data/ui/graficos/series'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { contadosDuasVezes } from '@/eventos/livros/contadosDuasVezes'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { papelDfc } from '../../papeis/papelDfc'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { mesCurto } from '../../plano/tela/mesCurto'
import { EnviarRelatorioPorEmail } from '../enviar/EnviarRelatorioPorEmail'
import { Avisos } from '../quadro/CaixaDoAviso'
import { CamposDoPeriodo, FILA_DE_FILTROS } from '../quadro/camposDoFiltro'
import { useMesesDoEndereco } from '../quadro/useMesesDoEndereco'
import { type MesDoDfc, montarDfc } from '../resumos/montarDfc'
import { BotaoDeImprimir, exportarPlanilha, SEM_DADOS_NO_PERIODO } from '../SaidasDoRelatorio'
import { useCadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { Valor } from '../Valor'
import { CAMPOS_DO_DFC, planilhaDoDfc } from './planilhaDoDfc'

/**
 * The value columns come from `CAMPOS_DO_DFC`, so the table and the spreadsheet keep the same
 * fields in the same order. An empty `mes` marks the totals row, which is why it reads 'Total'.
 */
const COLUNAS: Coluna<MesDoDfc>[] = [
  { key: 'mes', header: 'Mês', render: ({ mes }) => (mes ? mesCurto(mes) : 'Total') },
  ...CAMPOS_DO_DFC.map(
    ({ campo, rotulo }): Coluna<MesDoDfc> => ({
      key: campo,
      header: rotulo,
      align: 'right',
      render: mes => <Valor centavos={mes[campo]} />,
    }),
  ),
]

/**
 * The order must match `valores` in the chart below, which carries bare numbers: received, paid,
 * variation. Reordering one alone would put the wrong name and colour on a bar.
 */
const SERIES = [
  { nome: 'Recebido', cor: PALETA_FINANCEIRA.entrada },
  { nome: 'Pago', cor: PALETA_FINANCEIRA.saida },
  { nome: 'Variação', cor: PALETA_FINANCEIRA.resultado },
]

export function ResumoDoCaixa() {
  const [{ de, ate }, mudarPeriodo] = useMesesDoEndereco('dfc')
  const cadastros = useCadastrosDosRelatorios()
  const { empresaId, contratos, categorias, marca } = cadastros
  // Both reads take the same months and `caixa: true`, since their lists are summed together
  // below. A range changed in only one of them would mix two periods in one total.
  const titulos = useTitulosDoPeriodo({ de, ate, caixa: true })
  const dosEventos = useTitulosDosEventos({ de, ate, caixa: true })
  const leitura = estadoDasLeituras(cadastros, titulos, dosEventos)
  const dfc = useMemo(() => {
    // `concat` builds new arrays, so the lists held by the hooks are not changed. This is still
    // the list before the company cut.
    const todos = {
      faturas: titulos.faturas.concat(dosEventos.faturas),
      despesas: titulos.despesas.concat(dosEventos.despesas),
    }
    // The company cut happens before the sums, so totals, months and categories all speak of the
    // same company.
    const montado = montarDfc({
      meses: mesesEntre(de, ate),
      categorias,
      ...recortarPorEmpresa({ ...todos, empresaId, contratos }),
    })
    // `avisos` comes after the spread because it replaces the list from `montarDfc` with the
    // joined one. `flat` removes the empty list left by a null event warning: null, ['A'] and
    // ['B'] give ['A', 'B']. The double-count check receives the uncut lists plus `empresaId`,
    // unlike the sums.
    return {
      ...montado,
      avisos: [dosEventos.aviso ?? [], contadosDuasVezes(todos, empresaId), montado.avisos].flat(),
    }
  }, [de, ate, categorias, titulos, dosEventos, empresaId, contratos])
  const { meses, totais } = dfc
  const filtros = [`Período: ${mesBr(de)} a ${mesBr(ate)}`, cadastros.textoDaEmpresa]
  // The e-mail and print buttons share this object. `html` is a function, so the paper is built
  // only when one of them calls it, and `disabled` holds while a read is loading or has failed,
  // when the totals may be partial.
  const saida = {
    html: () => papelDfc({ dfc, filtros, marca }),
    disabled: leitura.carregando || !!leitura.erro,
  }

  // The filters sit outside `AguardarLeitura`, so the period can still be changed while its
  // content waits. Dropping investment and financing leaves four cards, one full row on wide
  // screens. The chart gets "Pago" by subtraction, so it covers every outflow the variation
  // counts: 100000 received with a variation of -20000 draws 120000 paid.
  return (
    <>
      <div data-sem-aviso className={FILA_DE_FILTROS}>
        <CamposDoPeriodo periodo={{ de, ate }} aoMudar={mudarPeriodo} />
        <div className="col-span-2 flex flex-wrap gap-2 sm:ml-auto">
          <BotaoDeExportar
            exportar={() => exportarPlanilha(planilhaDoDfc(dfc))}
            feito="DFC exportado!"
            vazio={SEM_DADOS_NO_PERIODO}
            disabled={saida.disabled}
          />
          <EnviarRelatorioPorEmail relatorio="relatorio-dfc" recorte={filtros} {...saida} />
          <BotaoDeImprimir {...saida} />
        </div>
      </div>
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        <AvisoDeParteDosClientes />
        <AvisoSemEmpresa faturas={titulos.faturas} despesas={titulos.despesas} contratos={contratos} />
        <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
          {CAMPOS_DO_DFC.filter(
            ({ campo }) => campo !== 'investimentoCentavos' && campo !== 'financiamentoCentavos',
          ).map(({ campo, rotulo }) => (
            <CartaoKpi
              key={campo}
              rotulo={rotulo}
              valor={formatarCentavos(totais[campo])}
              tom={totais[campo] < 0 ? 'ruim' : 'neutro'}
            />
          ))}
        </div>
        <Cartao>
          <CartaoTitulo>Entradas e saídas, mês a mês</CartaoTitulo>
          <GraficoDeBarras
            series={SERIES}
            formatarY={formatarCentavosCurto}
            grupos={meses.map(({ mes, recebidoCentavos: recebido, variacaoCentavos: variacao }) => ({
              rotulo: mesCurto(mes),
              valores: [recebido, recebido - variacao, variacao],
            }))}
          />
        </Cartao>
        <DataTable
          columns={COLUNAS}
          data={meses}
          getRowId={({ mes }) => mes}
          total={{ ...totais, mes: '' }}
          pageSize={24}
        />
        <Cartao>
          <CartaoTitulo>Para onde foi o dinheiro</CartaoTitulo>
          <ListaDeBarras
            formatar={formatarCentavos}
            linhas={totais.porCategoria.map(({ nome, valorCentavos }) => ({ rotulo: nome, valor: valorCentavos }))}
          />
        </Cartao>
        <Avisos periodo={{ de, ate }} avisos={dfc.avisos} />
      </AguardarLeitura>
    </>
  )
}
